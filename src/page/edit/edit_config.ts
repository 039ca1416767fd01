import { phone } from '../../channel/phone'
import { cachePath, deleteCachedCopy, download, fetchFile, localPath } from '../../manager/files/source_url'
import { type Field, isMap, JsonRecord, record, required, text } from '../../model/json'

export class FontEntry extends JsonRecord {
  /** Also the family under which it is registered. */
  name = ''
  /** The key of its file. */
  url = ''

  static override fields = this.table<FontEntry>({ name: required(text()), url: required(text()) })
}

export class MusicEntry extends JsonRecord {
  name = ''
  cover = ''
  url = ''
  /** As it is shown. */
  duration = ''
  size = ''

  static override fields = this.table<MusicEntry>({
    name: required(text()),
    cover: text(),
    url: required(text()),
    duration: required(text()),
    size: required(text()),
  })
}

const keys = { fonts: 'config/font_config', music: 'config/music_config', stickers: 'config/sticker_config' }
/** In seconds. */
const addressValidity = 18_000
/** What stands for a font that couldn't be fetched: `FontFace` refuses it. */
const noFontLength = 100

/** An entry that can't be read is no reason to leave out the others. */
const entriesOf = <T>(list: unknown, entry: Field<T>): T[] =>
  (Array.isArray(list) ? list : []).flatMap(json => {
    try {
      return [entry.read(json, 'entry')]
    } catch {
      return []
    }
  })

/** The lists that are being renewed, by their keys. */
const renewals = new Map<string, Promise<unknown>>()

/** Nothing when the list can't be had. A spoilt copy is removed, so that the next try fetches it again. */
async function readList(key: string): Promise<unknown> {
  // On a new phone that brings the first copy.
  if (!(await localPath(key))) await renewals.get(key)
  const { path } = await fetchFile(key)
  if (!path) return undefined
  try {
    return await EditConfig.readConfigFile(key)
  } catch {
    await deleteCachedCopy(key)
    return undefined
  }
}

/** The fonts, music and stickers that the editor offers: three lists in object storage, and the files they name. */
export const EditConfig = {
  /** Renews the lists. Until a new one has arrived, the old one is read. */
  downloadConfigs() {
    for (const key of Object.values(keys))
      renewals.set(
        key,
        EditConfig.downloadFile(key).finally(() => renewals.delete(key)),
      )
  },

  downloadFile: async (key: string) => (await download(key, undefined, addressValidity)).code === 0,

  readConfigFile: async (key: string): Promise<unknown> =>
    JSON.parse(await (await phone().files.read(cachePath(key))).text()),

  readFontConfigFile: async () => entriesOf(await readList(keys.fonts), record(FontEntry)),

  async readMusicConfigFile() {
    const json = await readList(keys.music)
    const { bgm, sound } = isMap(json) ? json : { bgm: [], sound: [] }
    return { bgm: entriesOf(bgm, record(MusicEntry)), sound: entriesOf(sound, record(MusicEntry)) }
  },

  /** The keys of the pictures. */
  readStickerConfigFile: async () => entriesOf(await readList(keys.stickers), text()),

  readFontFile: async (key: string) => (await phone().files.read(cachePath(key))).arrayBuffer(),

  /** Fetched only when it isn't on the phone. */
  readFontData: async (key: string): Promise<ArrayBuffer> =>
    (await fetchFile(key)).code === 0 ? EditConfig.readFontFile(key) : new ArrayBuffer(noFontLength),
}
