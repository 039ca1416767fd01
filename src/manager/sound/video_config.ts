import { eventBus } from '../../eventbus/event_bus'
import { VideoStateChangeEvent, VideoVolumeOffEvent } from '../../eventbus/events'
import { whenSilenced } from './silence'

/**
 * Which video plays: at most one, by its id. Videos hear the events and act on their own id. The audio player hears
 * them too, so that a voice and a video's sound are never heard together.
 */
export const VideoConfig = {
  /** The video that plays or is about to; empty when there is none. */
  vid: '',

  play(id: string) {
    VideoConfig.vid = id
    eventBus.fire(new VideoStateChangeEvent(id, true))
  },

  /** Stops every video. */
  pause() {
    VideoConfig.vid = ''
    eventBus.fire(new VideoStateChangeEvent('', false))
  },

  isPlayVideo: (id: string) => id !== '' && VideoConfig.vid === id,

  /** For a video that leaves: another one may have become current. */
  forget(id: string) {
    if (VideoConfig.vid === id) VideoConfig.vid = ''
  },

  /** Mutes the current video, or turns its sound on, which ends the voice that plays. */
  volumeOffVideo(off: boolean) {
    if (VideoConfig.vid) eventBus.fire(new VideoVolumeOffEvent(VideoConfig.vid, off))
  },
}

whenSilenced(() => VideoConfig.vid && VideoConfig.pause())
