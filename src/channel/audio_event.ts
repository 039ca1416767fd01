// Apart from the commands of `AudioPlugin`, which the first screen can do without.
import type { Cancel } from '../eventbus/event_bus'
import { map, type JsonMap } from '../model/json'
import { phone } from './phone'

/** Levels of the recorder, spectra that are ready, and sound files that the user picked. */
export const audioEvent = {
  listen: (hear: (event: JsonMap) => void): Cancel =>
    phone().listen('quorbel/audio/event', event => hear(map().read(event, 'audio event'))),
}
