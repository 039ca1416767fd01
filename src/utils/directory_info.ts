import { type FileEntry, phone } from '../channel/phone'
import { chatTraitsOf } from '../model/enum/chat_type'

/** The root of everything the app keeps as files. */
export const getExceptionSaveDirectory = (): string => phone().files.supportDirectory

const inSupportDirectory = (name: string) => `${getExceptionSaveDirectory()}/${name}`

/** What lies below the file cache and isn't media of a conversation or a post. */
const cachedExtras = [
  'album',
  'audio',
  'config',
  'cover',
  'font',
  'image',
  'music',
  'sticker',
  'video',
  'collection',
  'd/ai_of_spk',
  'd/ai_spk_sample',
  'd/ai_si',
]

/** Small pictures stay when a cache is cleaned, so that lists keep their previews. */
const isThumbnail = (path: string) => path.includes('thumbnail')

/** An id that can't be a folder's name, or means another folder in a path, must not decide what is deleted. */
const isFolderName = (id: string) => !['', '.', '..'].includes(id) && !id.includes('/')

const decoded = (segment: string) => {
  try {
    return decodeURIComponent(segment)
  } catch {
    return segment
  }
}

/** One that can't be deleted is no reason to leave the others. */
async function deleteIfPossible(paths: string[]) {
  const { files } = phone()
  await Promise.allSettled(paths.map(path => files.delete(path)))
}

async function deleteFiles(directory: string, isDoomed: (path: string) => boolean) {
  const files = await phone().files.list(directory)
  await deleteIfPossible(files.map(({ path }) => path).filter(isDoomed))
}

const sizeOf = (files: FileEntry[]) => files.reduce((total, { size }) => total + size, 0)

let listing: Promise<FileEntry[]> | undefined

/** Paths of files that are still needed: they are neither counted nor deleted. */
type Spared = ReadonlySet<string>
const none: Spared = new Set()

/** The parts of a message that name cached files. */
interface MessageWithMedia {
  chatType: number
  audio?: { audioPath: string }
  image?: { largePath: string; mediumPath: string }
  video?: { videoPath: string; coverLargePath: string; coverMediumPath: string }
}

/** Where each kind of file lies, and the cache of remote files: each address and object key has one path in it. */
export const DirectoryInfo = {
  get localDirectory() {
    return getExceptionSaveDirectory()
  },
  get tempPath() {
    return inSupportDirectory('temp')
  },
  get editVideoPath() {
    return inSupportDirectory('edit_video')
  },
  get downloadTempPath() {
    return inSupportDirectory('download_temp')
  },
  get cameraPath() {
    return inSupportDirectory('camera')
  },
  get addMediaChatPath() {
    return inSupportDirectory('amc')
  },
  get statusAudioPath() {
    return inSupportDirectory('sa')
  },
  get normalChatPath() {
    return inSupportDirectory('nc')
  },
  get mediaChatPath() {
    return inSupportDirectory('mc')
  },
  get mCachePath() {
    return inSupportDirectory('m_cache')
  },
  get speakerTrainPath() {
    return inSupportDirectory('stc')
  },
  /** Texts that were read aloud into files. */
  get speechPath() {
    return inSupportDirectory('tts')
  },

  /** Where files lie while something is made of them, sent or fetched. */
  get workDirectories(): string[] {
    return [
      this.tempPath,
      this.editVideoPath,
      this.downloadTempPath,
      this.cameraPath,
      this.addMediaChatPath,
      this.statusAudioPath,
      this.normalChatPath,
      this.mediaChatPath,
      this.speakerTrainPath,
    ]
  },

  get cachedExtras(): string[] {
    return cachedExtras.map(name => `${this.mCachePath}/${name}`)
  },

  /** Thousands of files take a second, so whoever asks meanwhile shares the listing. */
  cachedFiles(): Promise<FileEntry[]> {
    listing ??= phone()
      .files.list(this.mCachePath)
      .finally(() => (listing = undefined))
    return listing
  },

  get runningCacheDirectories(): string[] {
    return [...this.workDirectories, ...this.cachedExtras]
  },

  /**
   * Cached files in `d/owner/kind/thing`. As "c" lie the media of conversations, by their messages: a server drops them
   * after some days, so their copies stay. What lies as "m" can be fetched again, as the media of posts.
   */
  async mediaFiles(...kinds: ('c' | 'm')[]): Promise<FileEntry[]> {
    const isMeant = ([folder, , kind]: string[]) => folder === 'd' && kinds.some(meant => meant === kind)
    const files = await this.cachedFiles()
    return files.filter(({ path }) => isMeant(path.slice(this.mCachePath.length + 1).split('/')))
  },

  /**
   * What the storage page offers to clean as one item. The media of conversations are among it for who spares all that
   * messages name: the rest belongs to none.
   */
  async runningCacheFiles(
    spared: Spared | Promise<Spared> = none,
    withConversations = false,
  ): Promise<FileEntry[]> {
    const [kept, media, others] = await Promise.all([
      spared,
      withConversations ? this.mediaFiles('m', 'c') : this.mediaFiles('m'),
      Promise.all(this.runningCacheDirectories.map(directory => phone().files.list(directory))),
    ])
    return [...media, ...others.flat()].filter(({ path }) => !isThumbnail(path) && !kept.has(path))
  },

  async init() {
    const directories = [...this.workDirectories, this.mCachePath]
    await Promise.all(directories.map(directory => this.createDirectoryIfNotExists(directory)))
    // Those of earlier runs: each is made anew when its text is heard again.
    void deleteFiles(this.speechPath, () => true)
  },

  createDirectoryIfNotExists: (path: string): Promise<void> => phone().files.createDirectory(path),

  /** A signed address of an object has the object's own key; so has the key itself. */
  urlObjectKey(url: string): string {
    if (!URL.canParse(url, 'file:///')) return ''
    return new URL(url, 'file:///').pathname.slice(1).split('/').map(decoded).join('/')
  },

  cacheFilePath: (url: string): string => DirectoryInfo.objectCacheFilePath(DirectoryInfo.urlObjectKey(url)),
  cacheFileExists: (url: string): Promise<boolean> =>
    DirectoryInfo.objectCacheFileExists(DirectoryInfo.urlObjectKey(url)),

  objectCacheFilePath: (key: string): string => `${DirectoryInfo.mCachePath}/${key}`,
  objectCacheFileExists: async (key: string): Promise<boolean> =>
    key !== '' && phone().files.exists(DirectoryInfo.objectCacheFilePath(key)),

  /** The cached files of one message, which can be a comment. */
  async deleteChatObjects(userId: string, chatId: string) {
    if (!isFolderName(userId) || !isFolderName(chatId)) return
    const directories = ['c', 'm'].map(kind => `${this.mCachePath}/d/${userId}/${kind}/${chatId}`)
    await Promise.all(directories.map(directory => this.cleanAllExcludeThumbnail(directory)))
  },

  /** The cached files of some posts. Whose they were isn't known any more: they lie in `d/author/kind/post`. */
  async deleteMediaObjects(...mediaIds: string[]) {
    const doomed = new Set(mediaIds.filter(isFolderName))
    const isDoomed = (path: string) => doomed.has(messageOrPostOf(path)) && !isThumbnail(path)
    if (doomed.size) await deleteFiles(`${this.mCachePath}/d`, isDoomed)
  },

  cleanAllExcludeThumbnail: (directory: string): Promise<void> =>
    deleteFiles(directory, path => !isThumbnail(path)),

  async cleanRunningCache(...among: Parameters<typeof this.runningCacheFiles>) {
    const files = await this.runningCacheFiles(...among)
    await deleteIfPossible(files.map(({ path }) => path))
  },

  /** On a full phone, before anything of it is in use. */
  async makeRoom() {
    const media = await this.mediaFiles('m')
    await deleteIfPossible(media.map(({ path }) => path).filter(path => !isThumbnail(path)))
    await Promise.all(this.cachedExtras.map(directory => this.cleanAllExcludeThumbnail(directory)))
  },

  /** In bytes, as all sizes here. */
  async runningCacheSize(...among: Parameters<typeof this.runningCacheFiles>): Promise<number> {
    return sizeOf(await this.runningCacheFiles(...among))
  },

  directoryCacheSizeSkipThumbnail: async (directory: string): Promise<number> =>
    sizeOf((await phone().files.list(directory)).filter(({ path }) => !isThumbnail(path))),

  totalCacheSize: (): Promise<number> =>
    DirectoryInfo.directoryCacheSizeSkipThumbnail(DirectoryInfo.localDirectory),

  /** Removes the cached media of the given messages. */
  async cleanChatsCache(chats: { chat?: MessageWithMedia }[], spared = none) {
    const paths = chats.flatMap(({ chat }) => (chat ? cachedMedia(chat) : [])).map(this.cacheFilePath)
    await deleteIfPossible(paths.filter(path => !spared.has(path)))
  },
}

/** The id of that to which a cached file belongs. */
export const messageOrPostOf = (path: string): string =>
  path.slice(DirectoryInfo.mCachePath.length).split('/')[4] ?? ''

/** The media of a message that take room in the cache; thumbnails are not among them. */
export function cachedMedia(message: MessageWithMedia): string[] {
  const named = (...urls: (string | undefined)[]) => urls.filter((url): url is string => Boolean(url))
  const { audio, image, video } = message
  switch (chatTraitsOf(message).holds) {
    case 'voice':
      return named(audio?.audioPath)
    case 'image':
      return named(image?.largePath, image?.mediumPath)
    case 'video':
      return named(video?.videoPath, video?.coverLargePath, video?.coverMediumPath)
    case 'text':
    case undefined:
      return []
  }
}
