import { FilterType, RenderElementType, VideoActionType, VideoTransferType } from '../../../model/enum/editor'
import type { ViewHost } from '../../views'
import { Composition, editing } from './editor/composition'
import type { EditedElement } from './editor/elements'

interface Params {
  canvasWidth: number
  canvasHeight: number
}
type OfClip<T> = T & { videoIndex: number }

/** Whatever the canvas can't do yet fails, so that nobody takes it for done. */
function notYet(what: string): never {
  throw new Error(`The editing canvas can't ${what} yet`)
}

/** Plays the clips and what lies over them. */
export function show(place: HTMLElement, { canvasWidth, canvasHeight }: Params, host: ViewHost) {
  const stage = document.createElement('div')
  Object.assign(stage.style, {
    position: 'relative',
    overflow: 'hidden',
    width: `${canvasWidth}px`,
    height: `${canvasHeight}px`,
    background: '#000',
  })
  place.append(stage)
  const composition = new Composition(stage, host)
  editing.composition = composition

  const setElement = ({ element }: { element: EditedElement }) => {
    if (element.type === RenderElementType.Filter) notYet('draw filters')
    composition.setElement(element)
    return element
  }
  const release = () => {
    composition.release()
    if (editing.composition === composition) delete editing.composition
  }

  return {
    methods: {
      async videoInfos({ paths }: { paths: string[] }) {
        await composition.addVideos(0, paths)
        return composition.clips.map(({ info }) => info)
      },
      addVideos: ({ videoIndex, paths }: OfClip<{ paths: string[] }>) =>
        composition.addVideos(videoIndex, paths),

      addElement: setElement,
      updateElement: setElement,
      deleteElement: ({ elementId }: { elementId: string }) => composition.deleteElement(elementId),
      selectElementAction({ elementId, isClosed }: { elementId: string; isClosed: boolean }) {
        composition.selectedElement = isClosed ? '' : elementId
        composition.tell()
      },

      selectVideoAction({
        actionType,
        videoIndex,
        isClosed,
      }: OfClip<{ actionType: VideoActionType; isClosed: boolean }>) {
        if (isClosed) return
        const actions: { [action in VideoActionType]?: (index: number) => void } = {
          [VideoActionType.Split]: index => composition.split(index),
          [VideoActionType.Copy]: index => composition.copy(index),
          [VideoActionType.Delete]: index => composition.deleteClip(index),
          [VideoActionType.Rotate]: index => composition.rotate(index),
        }
        actions[actionType]?.(videoIndex)
      },
      updateVideoSpeed: ({ videoIndex, speed }: OfClip<{ speed: number }>) =>
        composition.setSpeed(videoIndex, speed),
      updateVideoVolume: ({ videoIndex, volume }: OfClip<{ volume: number }>) =>
        composition.setVolume(videoIndex, volume),

      selectFilterAction({ filterType, isClosed }: { filterType: FilterType; isClosed: boolean }) {
        if (!isClosed && filterType !== FilterType.None) notYet('draw filters')
      },
      selectTransfer({ transferType }: { transferType: VideoTransferType }) {
        if (transferType !== VideoTransferType.NONE) notYet('draw transitions')
      },
      currentFilterFrames: () => notYet('draw filters'),
      startExportVideo: () => notYet('export videos'),

      maxDuration: () => Math.round(composition.duration * 1e6),
      play: () => composition.play(),
      pause: () => composition.pause(),
      videoVolumeOn: () => composition.mute(false),
      videoVolumeOff: () => composition.mute(true),
      release,
    },
    remove() {
      release()
      stage.remove()
    },
  }
}
