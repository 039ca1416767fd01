import { FilterType, VideoActionType, type VideoTransferType } from '../../../model/enum/editor'
import { RenderElement } from '../../../model/render_element'
import type { ViewHost } from '../../views'
import { Composition, editing } from './editor/composition'

interface Params {
  canvasWidth: number
  canvasHeight: number
}
type OfClip<T> = T & { videoIndex: number }

function readElement(json: unknown): RenderElement {
  const element = RenderElement.fromJson(json)
  element.speed ||= 1
  return element
}

function clipMethods(composition: Composition) {
  const { timeline, playback, host } = composition

  const actions: { [action in VideoActionType]?: (index: number) => void } = {
    [VideoActionType.Copy]: timeline.copy,
    [VideoActionType.Rotate]: timeline.rotate,
    [VideoActionType.Split](index) {
      const tip = timeline.split(index, playback.position)
      if (tip) host.emit({ tip })
    },
    [VideoActionType.Delete](index) {
      timeline.remove(index)
      // The app's bar of actions would now mean the next clip.
      host.emit({ clickVideo: { videoIndex: -1 } })
    },
  }
  const mute = (isMuted: boolean) => {
    timeline.isMuted = isMuted
    composition.changed()
  }

  return {
    async videoInfos({ paths }: { paths: string[] }) {
      await composition.addVideos(0, paths)
      return composition.videoInfos
    },
    addVideos: ({ videoIndex, paths }: OfClip<{ paths: string[] }>) =>
      composition.addVideos(videoIndex, paths),
    selectVideoAction({
      actionType,
      videoIndex,
      isClosed,
    }: OfClip<{ actionType: VideoActionType; isClosed: boolean }>) {
      if (isClosed) return composition.select({})
      actions[actionType]?.(videoIndex)
      composition.clipsChanged()
      if (!timeline.clips.length) host.emit({ videosEmpty: true })
    },
    updateVideoSpeed({ videoIndex, speed }: OfClip<{ speed: number }>) {
      if (speed > 0) timeline.change(videoIndex, { speed })
      composition.clipsChanged()
    },
    updateVideoVolume({ videoIndex, volume }: OfClip<{ volume: number }>) {
      timeline.change(videoIndex, { volume })
      composition.changed()
    },
    selectTransfer({ videoIndex, transferType }: OfClip<{ transferType: VideoTransferType }>) {
      timeline.change(videoIndex, { transition: transferType })
      composition.changed()
    },
    videoVolumeOn: () => mute(false),
    videoVolumeOff: () => mute(true),
    maxDuration: () => timeline.duration,
  }
}

function elementMethods(composition: Composition) {
  const { timeline, host } = composition
  let frameRequests = 0

  return {
    addElement: async ({ element }: { element: unknown }) =>
      (await composition.addElement(readElement(element)))?.toJson() ?? {},
    updateElement({ element: json }: { element: unknown }) {
      const element = readElement(json)
      // One that has been deleted meanwhile stays so.
      return (timeline.findElement(element.id) ? composition.setElement(element) : element).toJson()
    },
    deleteElement({ elementId }: { elementId: string }) {
      composition.deleteElement(elementId)
      if (composition.selection.element === elementId)
        host.emit({ clickElement: { elementId: '', x: 0, y: 0 } })
    },
    selectElementAction({ isClosed }: { isClosed: boolean }) {
      if (isClosed) composition.select({})
    },

    /** A filter that is submitted comes back as an element. */
    selectFilterAction: (action: { filterType: FilterType; isClosed: boolean; isSubmit: boolean }) =>
      composition.tryFilter(action.isClosed || action.isSubmit ? FilterType.None : action.filterType),
    async currentFilterFrames() {
      const request = ++frameRequests
      const data = await composition.filterFrames()
      if (request === frameRequests) host.emit({ previewFilterFrame: { data } })
    },
  }
}

/** Plays, arranges and exports the clips and what lies over them. */
export function show(place: HTMLElement, { canvasWidth, canvasHeight }: Params, host: ViewHost) {
  const canvas = place.appendChild(document.createElement('canvas'))
  canvas.role = 'img'
  canvas.ariaLabel = '视频画面'
  Object.assign(canvas.style, {
    display: 'block',
    width: `${canvasWidth}px`,
    height: `${canvasHeight}px`,
    background: '#000',
  })
  const touch = (showSplitGrid: boolean) => () => host.emit({ touchVideo: { showSplitGrid } })
  canvas.onpointerdown = touch(true)
  canvas.onpointerup = canvas.onpointerleave = touch(false)

  const composition = new Composition(canvas, canvasWidth, host)
  const { playback } = composition
  editing.composition = composition
  // A page that isn't seen draws no frames, but would still be heard.
  const pause = () => playback.pause()
  document.addEventListener('visibilitychange', pause)

  const release = () => {
    document.removeEventListener('visibilitychange', pause)
    composition.release()
    if (editing.composition === composition) delete editing.composition
  }

  return {
    methods: {
      ...clipMethods(composition),
      ...elementMethods(composition),
      play: () => playback.play(),
      pause,
      /** The video is written once, ready for a fast start, so its other path stays unused. */
      startExportVideo: (paths: { fastStartVideoPath: string; exportCoverPath: string }) =>
        composition.export({ video: paths.fastStartVideoPath, cover: paths.exportCoverPath }),
      release,
    },
    remove() {
      release()
      canvas.remove()
    },
  }
}
