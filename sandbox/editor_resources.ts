import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { pictures, stickers } from './assets'
import { play, sizeOf, tunes } from './tunes'

// What the video editor offers. These objects belong to the program and not to its data, so that every start has
// them. Their keys begin with the folders that a phone's cache cleaning knows.

interface Resource {
  type: string
  bytes: Buffer
}

const makers = new Map<string, () => Resource>()

/** Answers the key. The bytes are made when they are first asked for. */
function offer(key: string, type: string, make: () => Buffer): string {
  let made: Resource | undefined
  makers.set(key, () => (made ??= { type, bytes: make() }))
  return key
}

const offerList = (key: string, list: unknown) =>
  offer(key, 'application/json', () => Buffer.from(JSON.stringify(list)))

function font(name: string, id: string) {
  const file = `@fontsource/${id}/files/${id}-chinese-simplified-400-normal.woff2`
  const read = () => readFileSync(createRequire(import.meta.url).resolve(file))
  return { name, url: offer(`font/${id}.woff2`, 'font/woff2', read) }
}

function music(name: string, id: keyof typeof tunes, cover: keyof typeof pictures) {
  const tune = tunes[id]
  return {
    name,
    cover: offer(`cover/${cover}.jpg`, 'image/jpeg', () => pictures[cover]),
    url: offer(`music/${id}.wav`, 'audio/wav', () => play(tune)),
    duration: new Date(tune.seconds * 1000).toISOString().slice(14, 19),
    size: `${Math.round(sizeOf(tune) / 1024)}KB`,
  }
}

offerList('config/font_config', [font('站酷快乐体', 'zcool-kuaile'), font('马善政楷书', 'ma-shan-zheng')])
offerList('config/music_config', {
  bgm: [
    music('清晨的湖', 'morning', 'lake'),
    music('星空八音盒', 'stars', 'nightSea'),
    music('周末出游', 'outing', 'city'),
    music('海边日落', 'seaside', 'sunset'),
  ],
  sound: [
    music('叮咚', 'doorbell', 'tea'),
    music('成功', 'success', 'sunset'),
    music('泡泡', 'bubbles', 'lake'),
    music('鼓点', 'drums', 'city'),
  ],
})
offerList(
  'config/sticker_config',
  stickers.map(({ name, bytes }) => offer(`sticker/${name}`, 'image/png', () => bytes)),
)

export const editorResource = (key: string) => makers.get(key)?.()
