import { page } from '../../../navigation/page_state'
import { CameraScreen, ShutterButton } from '../../../widget/camera/camera_screen'
import { TakePicturePageState } from './take_picture_page_state'

/** Takes one photo: for the photo selector beneath, or as the result for a cover. */
export const TakePicturePage = page(TakePicturePageState, ({ state }) => (
  <CameraScreen state={state} heading="拍照" reason="启用权限即可拍照" onClose={() => state.pop()}>
    <ShutterButton isReady={state.hasPicture} onTap={() => void state.takePicture()} />
  </CameraScreen>
))
