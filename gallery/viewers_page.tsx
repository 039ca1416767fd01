import { useState } from 'preact/hooks'
import { SelectedPicturesEvent, SelectedVideoEvent } from '../src/eventbus/events'
import { Video } from '../src/model/video'
import { appNavigator } from '../src/navigation/navigator'
import { page, PageState } from '../src/navigation/page_state'
import { routeKinds } from '../src/navigation/route_kinds'
import { HttpErrorResponse } from '../src/net/network'
import { routes } from '../src/page/routes'
import { MessageOverlay } from '../src/widget/messages/message_overlay'
import { NavigatorView } from '../src/widget/navigator_view'
import { LocateToChatRecord } from '../src/widget/tips'
import { useEvent } from '../src/widget/use_event'
import { Openers } from './openers'
import { Phone, Shown } from './phone'
import { friends, medias } from './sandbox_phone'

// Picks return to a screen by its name: this one stands in for it.
const fromRouteName = '/support'

const pictures = medias.flatMap(({ albumPaths }) => albumPaths)
const picture = { ...pictures[0]!, isLocal: false }
const videos = medias.flatMap(({ video }) => (video ? [video] : []))
const wide = videos.find(({ width, height }) => width > height)!
const upright = videos.find(({ width, height }) => width < height)!
const gone = Video.of({
  width: 16,
  height: 9,
  videoPath: 'd/gone',
  coverThumbnailPath: wide.coverThumbnailPath,
})
const { ossFileExpired } = HttpErrorResponse
const bottomWidget = <LocateToChatRecord onTap={() => appNavigator.pop()} />
const friend = friends[0]!
const atUserMap = new Map([
  [friend.id, friend.name],
  ['all', '所有人'],
])
const text = `@${friend.name} @所有人 周末去湖边走走吧[哈哈]，带上相机[不是表情]。`
const imageBytes = new Uint8Array(await (await fetch('/images/ic_no_data.png')).arrayBuffer())

const openers = {
  photoSelector: () =>
    appNavigator.push('/photoSelector', { fromRouteName, sendText: '添加', maxSelectCount: 3 }),
  videoSelector: () => appNavigator.push('/videoSelector', { fromRouteName }),
  pictures: () =>
    appNavigator.push('/gallery', { index: 1, urls: pictures.slice(0, 3).map(one => one.largePath) }),
  picture: () => appNavigator.push('/imageDetail', { ...picture, bottomWidget }),
  lostPicture: () => appNavigator.push('/imageDetail', { ...picture, largePath: 'd/gone' }),
  expiredPicture: () =>
    appNavigator.push('/imageDetail', {
      ...picture,
      largePath: 'd/gone',
      imageErrorResponse: ossFileExpired,
    }),
  pictureInMemory: () => appNavigator.push('/imageDetail', { ...picture, imageBytes }),
  wideVideo: () => appNavigator.push('/videoDetail', { vid: 'wide', video: wide, bottomWidget }),
  uprightVideo: () => appNavigator.push('/videoDetail', { vid: 'upright', video: upright }),
  lostVideo: () => appNavigator.push('/videoDetail', { vid: 'gone', video: gone }),
  expiredVideo: () =>
    appNavigator.push('/videoDetail', { vid: 'gone', video: gone, playErrorResponse: ossFileExpired }),
  text: () => appNavigator.push('/text', { title: '', text, atUserMap }),
  longText: () => appNavigator.push('/text', { title: '', text: text.repeat(30), atUserMap }),
  voice: () => appNavigator.push('/audio', { audio: medias.find(({ audio }) => audio)!.audio! }),
}

function Start() {
  const [picked, setPicked] = useState<string[]>([])
  useEvent(SelectedPicturesEvent, ({ paths }) => setPicked(paths))
  useEvent(SelectedVideoEvent, ({ path }) => setPicked([path]))
  return (
    <Shown name="Pickers with their cameras and previews, and the viewers">
      <Openers openers={openers} />
      <output>{picked.join(' ')}</output>
    </Shown>
  )
}

class StartState extends PageState {}
const start = { kind: routeKinds.instant, load: async () => page(StartState, () => <Start />) }
appNavigator.install({ ...routes, [fromRouteName]: start }, fromRouteName)
void appNavigator.pushAlone(fromRouteName)

export default () => (
  <Phone>
    <NavigatorView navigator={appNavigator} />
    <MessageOverlay />
  </Phone>
)
