/*
 * Lays the video's clips on the time line as buttons filled with small pictures, with a further
 * button on each cut between two clips. Places and widths come from the clips' times, turned into
 * units by the shared scale. A tap first changes the composition's selection and then tells the
 * app what was tapped and where. For a cut, the app hears that only once the pictures on both
 * sides are there, and only if the selection is still the same.
 */
import { transitions } from '../../../../../model/editor_motions'
import { VideoTransferType } from '../../../../../model/enum/editor'
import type { Composition } from '../composition'
import { type Clip, placeClips, lengthOf } from '../edit'
import type { Film } from '../film'
import styles from './line.module.css'
import { placeOf, px, timeOf } from './scale'

/** In units, as in the styles. */
const pictureSide = 50

/**
 * Steps along the time line and multiplies by the speed to get the place in the file. Four seconds
 * of file at speed 2 take 2 s, or 120 units. The step is 833333 µs, so three pictures are asked
 * for, about 0, 1.67 and 3.33 s after `from`.
 */
function Pictures({ clip, film }: { clip: Clip; film: Film }) {
  const step = timeOf(pictureSide)
  return Array.from({ length: Math.ceil(lengthOf(clip) / step) }, (_, index) => {
    const picture = film.pictureAt(clip.from + index * step * clip.speed)
    return (
      <i
        key={index}
        style={{ backgroundImage: picture && `url(${picture})`, rotate: `${clip.turns * 90}deg` }}
      />
    )
  })
}

/** The clips, with a mark for the transition at each cut. The app puts its actions below them. */
export function ClipStrip({ composition }: { composition: Composition }) {
  const { timeline, films, selection, host } = composition
  const clips = placeClips(timeline.clips)

  const tapClip = ({ key, speed, volume }: Clip, videoIndex: number, control: Element, x: number) => {
    composition.select({ clip: key })
    const place = placeOf(control, x, control.getBoundingClientRect().bottom)
    host.emit({ clickVideo: { videoIndex, ...place, speed, volume } })
  }
  const tapCut = async ({ transition }: Clip, videoIndex: number, control: Element) => {
    const { left, top } = control.getBoundingClientRect()
    const place = placeOf(control, left, top)
    // The pictures take a moment, in which the actions of a clip would still be on offer.
    composition.unselect()
    // Compared as an object, not by what is in it: `unselect` has just stored a new empty one, and
    // each later `select` stores another. So a second tap on the same cut, or the start of
    // playback, makes this answer stale, too.
    const marked = composition.selection
    const [firstData, secondData] = await composition.framesAtCut(videoIndex)
    // Unless something else has been tapped meanwhile.
    if (composition.selection === marked)
      host.emit({ clickTransfer: { transferType: transition, videoIndex, ...place, firstData, secondData } })
  }

  return (
    <div class={styles.clips}>
      {clips.map((clip, index) => (
        <button
          key={clip.key}
          class={styles.clip}
          style={{ left: px(clip.start), width: px(lengthOf(clip)) }}
          aria-label={`视频 ${index + 1}`}
          aria-pressed={selection.clip === clip.key}
          onClick={event => tapClip(clip, index, event.currentTarget, event.clientX)}
        >
          <Pictures clip={clip} film={films.get(clip.path)!} />
        </button>
      ))}
      {clips.slice(0, -1).map((clip, index) => {
        const isSet = clip.transition !== VideoTransferType.NONE
        return (
          <button
            key={-clip.key}
            class={`${styles.cut} ${isSet ? styles.set : ''}`}
            style={{ left: px(clip.end) }}
            aria-label={`转场 ${index + 1}：${transitions[clip.transition].label}`}
            onClick={event => void tapCut(clip, index, event.currentTarget)}
          >
            <svg viewBox="0 0 22 22" aria-hidden>
              <path d={isSet ? 'M6 7l10 8V7L6 15z' : 'M11 7v8'} />
            </svg>
          </button>
        )
      })}
    </div>
  )
}
