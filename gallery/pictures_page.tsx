/*
 * Tries CachedImage with different sources, fits and changes of picture, along with the album grid
 * and the change of avatar. The pictures and friends come from the sandbox, and one address is
 * altered so that it has expired. Small components each hold the state of one trial; Cleaning and
 * Album work through the event bus, and Avatar through the stage's screen.
 */
import { useState } from 'preact/hooks'
import { eventBus } from '../src/eventbus/event_bus'
import { CleanCacheEvent, StickerSelectEvent } from '../src/eventbus/events'
import { remoteUrl } from '../src/manager/files/source_url'
import { account } from '../src/model/account'
import { DirectoryInfo } from '../src/utils/directory_info'
import { Header } from '../src/widget/avatars/header'
import { AlbumImageGridView } from '../src/widget/pictures/album_image_grid_view'
import { TextButton } from '../src/widget/bars'
import { CachedImage } from '../src/widget/pictures/cached_image'
import { changeUserAvatar } from '../src/widget/pictures/square_pictures'
import { useEvent, useRedraw } from '../src/widget/use_event'
import { Row, Shown } from './phone'
import { friends, medias } from './sandbox_phone'
import { stage, type StageProps } from './stage'

/**
 * The large pictures of all albums in one flat list.
 */
const pictures = medias.flatMap(({ albumPaths }) => albumPaths.map(({ largePath }) => largePath))
const [wide = ''] = pictures
/**
 * Takes a signed address and sets its expires number to 1, leaving the rest alone. If the address
 * held no such parameter, replace would return it unchanged.
 */
const expired = (await remoteUrl('d/old/picture')).replace(/expires=\d+/, 'expires=1')

const Ground = ({ name, url }: { name: string; url: string }) => (
  <figure style="background: #cde">
    <CachedImage url={url} width={60} height={60} />
    <figcaption style="font-size: 10px">{name}</figcaption>
  </figure>
)

/**
 * Both images get the same new url on a tap; only the second passes keepOldImage={false}, so any
 * difference until the new picture is there comes from that. The index just grows and the
 * remainder wraps it: with 3 pictures, index 3 shows the first again.
 */
function Changing() {
  const [index, setIndex] = useState(0)
  return (
    <>
      <CachedImage url={pictures[index % pictures.length]!} width={100} height={100} />
      <CachedImage url={pictures[index % pictures.length]!} width={100} height={100} keepOldImage={false} />
      <TextButton text="换一张" onTap={() => setIndex(index + 1)} />
    </>
  )
}

function Cleaning() {
  const clean = async () => {
    // Awaited before the event is fired, so that listeners find the cache already cleaned when
    // they hear of it.
    await DirectoryInfo.cleanAllExcludeThumbnail(DirectoryInfo.mCachePath)
    eventBus.fire(new CleanCacheEvent())
  }
  return <TextButton text="清理缓存" onTap={() => void clean()} />
}

function Album() {
  const [picked, setPicked] = useState('')
  // Shows whatever path the last StickerSelectEvent carried, whoever fired it; until the first
  // one, picked holds its starting value.
  useEvent(StickerSelectEvent, ({ selectPath }) => setPicked(selectPath))
  return (
    <div style="background: #fff">
      <AlbumImageGridView />
      <CachedImage url={picked} width={100} height={100} fit="contain" />
    </div>
  )
}

function Avatar({ screen }: StageProps) {
  const redraw = useRedraw()
  // Object.assign adds isUploading to the screen itself, not to a copy, and puts it back to false
  // on each tap. The avatar is read from account during render and is no state of this component,
  // so a redraw must follow once the change has finished.
  const change = () => changeUserAvatar(Object.assign(screen, { isUploading: false })).then(redraw)
  return <Header avatar={account.loginUser!.avatarMedium} size={80} onTap={() => void change()} />
}

/**
 * Takes screen from the stage only to pass it on to Avatar. The sources row sets five friends'
 * thumbnails beside the expired, unknown, colour and absent ones, each on a tinted ground where an
 * unfilled area stands out. The fit row gives one picture the same 60 × 100 box each time, so only
 * the fit differs.
 */
export default stage(({ screen }) => (
  <>
    <Shown name="changeUserAvatar: tap it to pick, crop, upload and set another">
      <Row>
        <Avatar screen={screen} />
      </Row>
    </Shown>
    <Shown name="CachedImage: stored, expired, unknown, colour, nothing">
      <Row>
        {friends.slice(0, 5).map(({ id, name, avatarThumbnail }) => (
          <Ground key={id} name={name} url={avatarThumbnail} />
        ))}
        <Ground name="expired" url={expired} />
        <Ground name="unknown" url="d/nobody/picture" />
        <Ground name="colour" url="0xFF3366CC" />
        <Ground name="nothing" url="" />
      </Row>
    </Shown>
    <Shown name="CachedImage: fill, cover, contain, fitWidth, fitHeight">
      <Row>
        {(['fill', 'cover', 'contain', 'fitWidth', 'fitHeight'] as const).map(fit => (
          <span key={fit} style="background: #cde">
            <CachedImage url={wide} width={60} height={100} fit={fit} />
          </span>
        ))}
      </Row>
    </Shown>
    <Shown name="CachedImage: another picture, with and without the old one until then">
      <Row>
        <Changing />
        <Cleaning />
      </Row>
    </Shown>
    <Shown name="AlbumImageGridView">
      <Album />
    </Shown>
  </>
))
