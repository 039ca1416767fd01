import { useState } from 'preact/hooks'
import { SelectedPicturesEvent } from '../src/eventbus/events'
import { Video } from '../src/model/video'
import { appNavigator } from '../src/navigation/navigator'
import { HttpErrorResponse } from '../src/net/network'
import { LocateToChatRecord } from '../src/page/chat/search/locate_to_chat_record'
import { useEvent } from '../src/widget/use_event'
import { Openers } from './openers'
import { Shown, Told } from './phone'
import { friends, medias } from './sandbox_phone'
import { stage, stageName as fromRouteName } from './stage'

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
  return (
    <Shown name="The photo picker with its camera and preview, and the viewers">
      <Openers openers={openers} />
      <Told>{picked.join(' ')}</Told>
    </Shown>
  )
}

export default stage(Start)
