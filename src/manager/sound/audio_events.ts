import { audioEvent } from '../../channel/audio_event'
import { eventBus } from '../../eventbus/event_bus'
import { AudioEvent } from '../../eventbus/events'

let isForwarding = false

/** Brings what the phone reports of sounds to all screens, once however often it's asked to. */
export function forwardAudioEvents() {
  if (isForwarding) return
  isForwarding = true
  audioEvent.listen(data => eventBus.fire(new AudioEvent(data)))
}
