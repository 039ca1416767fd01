import { methodChannel, shape } from './method_channel'
import { listOf, text } from '../model/json'

export interface CameraDescription {
  /** By which the camera is opened; empty as long as the user hasn't allowed cameras. */
  id: string
  /** "front", "back" or "external". */
  lensDirection: string
}

const cameras = methodChannel('cameras')

/** The phone's cameras. Listing them asks for no permission; with one, list them again to learn their ids. */
export const CameraManager = {
  cameras: [] as CameraDescription[],
  backCamera: undefined as CameraDescription | undefined,
  frontCamera: undefined as CameraDescription | undefined,

  get hasBackCamera() {
    return CameraManager.backCamera !== undefined
  },
  get hasFrontCamera() {
    return CameraManager.frontCamera !== undefined
  },
  get defaultCamera() {
    return CameraManager.backCamera ?? CameraManager.frontCamera
  },

  async init() {
    const found = await cameras('list', listOf(shape({ id: text(), lensDirection: text() })))
    const facing = (direction: string) => found.find(({ lensDirection }) => lensDirection === direction)
    CameraManager.cameras = found
    CameraManager.frontCamera = facing('front')
    CameraManager.backCamera = facing('back')
  },
}
