import { useState } from 'preact/hooks'
import { SelectedVideoEvent } from '../src/eventbus/events'
import { appNavigator } from '../src/navigation/navigator'
import { page } from '../src/navigation/page_state'
import { hearPick } from '../src/navigation/picks'
import { routeKinds } from '../src/navigation/route_kinds'
import { CameraScreen } from '../src/widget/camera/camera_screen'
import { CameraState, type Device } from '../src/widget/camera/camera_state'
import { CachedImage } from '../src/widget/pictures/cached_image'
import { toTakePhotoPage } from '../src/widget/pictures/photo_openers'
import { Openers } from './openers'
import { Row, Shown, Told } from './phone'
import './sandbox_phone'
import { stage, stageName } from './stage'

/** Begins with these still to be allowed, whatever the browser has been told. */
class AskingState extends CameraState<{ missing: Device[] }> {
  readonly devices: Device[] = ['camera', 'microphone']

  override async checkPermission() {
    this.missing = this.args.missing
  }
}

const Asking = page(AskingState, ({ state }) => (
  <CameraScreen state={state} heading="拍摄" reason="启用权限即可拍摄视频" onClose={() => state.pop()}>
    {null}
  </CameraScreen>
))
const asking = (missing: Device[]) => () => appNavigator.show(Asking, { missing }, routeKinds.sheet)

export default stage(({ screen }) => {
  const [photo, setPhoto] = useState<string>()
  const [clip, setClip] = useState('')
  const openers = {
    photo: () => toTakePhotoPage().then(setPhoto),
    clip: () => {
      hearPick(screen, SelectedVideoEvent, ({ path }) => setClip(path))
      return appNavigator.push('/startRecord', { fromRouteName: stageName })
    },
    scanner: () => appNavigator.push('/QRCodeScan'),
    nothingAllowed: asking(['camera', 'microphone']),
    onlyCameraAllowed: asking(['microphone']),
  }
  return (
    <Shown name="The camera: preview, lens, torch, photo, recording, scanning">
      <Openers openers={openers} />
      <Row>{photo && <CachedImage url={photo} width={200} height={200} fit="contain" />}</Row>
      <Told>{clip}</Told>
    </Shown>
  )
})
