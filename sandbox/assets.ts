import city from './assets/city.jpg?inline'
import lake from './assets/lake.jpg?inline'
import landscapeCover from './assets/landscape_cover.jpg?inline'
import landscape from './assets/landscape.mp4?inline'
import morning from './assets/morning.ogg?inline'
import nightSea from './assets/night_sea.jpg?inline'
import portraitCover from './assets/portrait_cover.jpg?inline'
import portrait from './assets/portrait.mp4?inline'
import short from './assets/short.ogg?inline'
import song from './assets/song.ogg?inline'
import story from './assets/story.ogg?inline'
import sunset from './assets/sunset.jpg?inline'
import tea from './assets/tea.jpg?inline'

/** Files travel inside the program, as data addresses. */
const bytesOf = (address: string) => Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')

export const stickers = Object.entries(
  import.meta.glob<string>('./assets/stickers/*.png', { query: '?inline', import: 'default', eager: true }),
).map(([path, address]) => ({ name: path.slice(path.lastIndexOf('/') + 1), bytes: bytesOf(address) }))

const second = 1_000_000

export const pictures = {
  city: bytesOf(city),
  lake: bytesOf(lake),
  nightSea: bytesOf(nightSea),
  sunset: bytesOf(sunset),
  tea: bytesOf(tea),
}
export const pictureShapes: Record<keyof typeof pictures, { width: number; height: number }> = {
  city: { width: 480, height: 360 },
  lake: { width: 480, height: 360 },
  nightSea: { width: 360, height: 480 },
  sunset: { width: 480, height: 360 },
  tea: { width: 400, height: 400 },
}

export const clips = {
  portrait: { bytes: bytesOf(portrait), cover: bytesOf(portraitCover), width: 180, height: 320 },
  landscape: { bytes: bytesOf(landscape), cover: bytesOf(landscapeCover), width: 320, height: 180 },
}
export const clipDuration = 4 * second
export const clipFrameCount = 40

/** From the shortest to the longest that anybody meets. */
export const recordings = {
  short: { bytes: bytesOf(short), duration: 0.4 * second, text: '嗨' },
  morning: {
    bytes: bytesOf(morning),
    duration: 4.92 * second,
    text: '早上好，今天的天气真不错，适合出去走走。',
  },
  song: {
    bytes: bytesOf(song),
    duration: 12 * second,
    text: '昨天晚上我在江边散步，听见有人在唱歌。那首歌我小时候经常听，回家以后我又把它找了出来，一边做饭一边跟着唱。',
  },
  story: {
    bytes: bytesOf(story),
    duration: 59.9 * second,
    text: '今天想和大家讲讲我上个周末爬山的经历。早上五点多我们就出发了，天还没有亮，山里的空气特别好。走了一个多小时以后，太阳慢慢从云海里升起来，整座山都变成了金色。路上我们遇到一位老爷爷，他说他每个星期都来，已经坚持了二十年。他还请我们喝了自己泡的茶，味道很香。中午我们在山顶吃了带来的饭团和水果，休息了一会儿，拍了很多照片。下山的时候腿有点酸，可是心情特别好。回到家已经是傍晚了，洗完澡就睡着了。下个月我们打算再去一次，这次想看一看满山的红叶。如果你也喜欢爬山，记得多带一点水，穿一双舒服的鞋子，我们一起出发吧。',
  },
}
