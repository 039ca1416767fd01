import { nothing } from '../channel/method_channel'
import type { ElementActionType, FilterType, VideoActionType, VideoTransferType } from '../model/enum/editor'
import { double, flag, integer, type JsonMap, JsonRecord, listOf, map, record, required } from '../model/json'
import { EmbeddedView } from './embedded_view'

/** A clip as the canvas describes it. */
export class VideoInfo extends JsonRecord {
  frameWidth = 0
  frameHeight = 0
  frameRatio = 0
  frameRate = 0
  duration = 0
  rotation = 0

  static override fields = this.table<VideoInfo>({
    frameWidth: required(integer()),
    frameHeight: required(integer()),
    frameRatio: required(double()),
    frameRate: required(integer()),
    duration: required(integer()),
    rotation: required(integer()),
  })
}

/**
 * The video editor's hold on the canvas that plays, arranges and exports its clips. Elements travel as their JSON;
 * clips are named by their place in the list. Times are in microseconds.
 */
export class VideoViewController {
  id = 0
  videoInfos: VideoInfo[] = []
  #view: VideoPlatformView | undefined

  constructor(
    readonly ready: () => void,
    readonly hear: (event: JsonMap) => void,
    readonly paths: string[],
  ) {}

  async onPlatformCreated(id: number, view: VideoPlatformView) {
    this.id = id
    this.#view = view
    this.videoInfos.push(
      ...(await this.#call('videoInfos', listOf(record(VideoInfo)), { paths: this.paths })),
    )
    this.ready()
  }

  addVideos = (paths: string[], videoIndex: number) => this.#tell('addVideos', { videoIndex, paths })

  /** Answers the element as the canvas has it now; so does the next one. One that is refused comes back empty. */
  addElement = (element: JsonMap) => this.#call('addElement', map(), { element })
  updateElement = (element: JsonMap) => this.#call('updateElement', map(), { element })
  deleteElement = (elementId: string) => this.#tell('deleteElement', { elementId })

  selectFilterAction = (elementId: string, filterType: FilterType, isClosed: boolean, isSubmit: boolean) =>
    this.#tell('selectFilterAction', { filterType, elementId, isClosed, isSubmit })
  selectElementAction = (actionType: ElementActionType, elementId: string, isClosed: boolean) =>
    this.#tell('selectElementAction', { actionType, elementId, isClosed })
  selectVideoAction = (actionType: VideoActionType, videoIndex: number, isClosed: boolean) =>
    this.#tell('selectVideoAction', { actionType, videoIndex, isClosed })

  updateVideoSpeed = (videoIndex: number, speed: number) =>
    this.#tell('updateVideoSpeed', { videoIndex, speed })
  updateVideoVolume = (videoIndex: number, volume: number) =>
    this.#tell('updateVideoVolume', { videoIndex, volume })
  selectTransfer = (transferType: VideoTransferType, videoIndex: number) =>
    this.#tell('selectTransfer', { transferType, videoIndex })

  /** The frames come as an event. */
  currentFilterFrames = () => this.#tell('currentFilterFrames')
  maxDuration = () => this.#call('maxDuration', integer())
  play = () => this.#tell('play')
  pause = () => this.#tell('pause')
  videoVolumeOn = () => this.#tell('videoVolumeOn')
  videoVolumeOff = () => this.#tell('videoVolumeOff')

  /** How far it is comes as events. */
  startExportVideo = (exportCoverPath: string, exportVideoPath: string, fastStartVideoPath: string) =>
    this.#call('startExportVideo', flag(), { exportVideoPath, fastStartVideoPath, exportCoverPath })
  release = () => this.#tell('release')

  #tell = (method: string, args?: object) => this.#call(method, nothing, args)
  #call: VideoPlatformView['call'] = async (method, result, args) => {
    if (!this.#view) throw new Error('The canvas has not been created')
    return this.#view.call(method, result, args)
  }
}

/** The canvas. */
export class VideoPlatformView extends EmbeddedView {
  protected readonly viewType = 'quorbel/native_video'
  protected override readonly events = 'quorbel/video_view_event_'

  constructor(
    readonly controller: VideoViewController,
    canvasWidth: number,
    canvasHeight: number,
  ) {
    super(
      id => void controller.onPlatformCreated(id, this),
      event => controller.hear(event),
      { paths: controller.paths, ratioX: 1, ratioY: 1, canvasWidth, canvasHeight },
    )
  }

  protected override dispose() {
    if (this.isCreated) void this.controller.release()
    super.dispose()
  }
}
