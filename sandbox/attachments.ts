import { buffer } from 'node:stream/consumers'
import { Audio } from '../src/model/audio'
import { AudioType } from '../src/model/enum/enums'
import { Image } from '../src/model/image'
import { integer, readKey, text, type JsonMap } from '../src/model/json'
import { Video } from '../src/model/video'
import { Refusal, type Call, type Tools } from './api'
import type { Grant } from './grants'
import { waveDuration, withWaveHeader, type Speech } from './speech'
import { pictureSizes } from './storage'
import { table } from './world'

/** A record's fields as a plain value, the way the world keeps them. */
export type Plain<T> = Partial<T>

/**
 * The files of a conversation's message, which a server needn't keep for good: phones keep what they have of them. They
 * are stored under the thing that they belong to, as all are: phones find and delete them by its id.
 */
export const messageFolder = (senderId: string, messageId: string) => `d/${senderId}/c/${messageId}`
/** The files of everything else. Phones clean them away, since they can be fetched again. */
export const lastingFolder = (ownerId: string, objectId: string) => `d/${ownerId}/m/${objectId}`

export function picturePaths(key: string) {
  const { large, medium, thumbnail } = pictureSizes(key)
  return { largePath: large, mediumPath: medium, thumbnailPath: thumbnail }
}

export function avatarPaths(key: string) {
  const { large, medium, thumbnail } = pictureSizes(key)
  return { avatarLarge: large, avatarMedium: medium, avatarThumbnail: thumbnail }
}

/** The key of something uploaded with a grant; refused when it is elsewhere or never arrived. */
export function uploaded({ storage }: Pick<Tools, 'storage'>, grant: Grant, key: string): string {
  if (!key.startsWith(`${grant.basePath}/`) || !storage.get(key))
    throw new Refusal(6020, '文件上传失败，请重试')
  return key
}

const number = (json: JsonMap, key: string) => readKey(json, key, integer())

export function pictureOf(tools: Tools, grant: Grant, json: JsonMap): Plain<Image> {
  const key = uploaded(tools, grant, readKey(json, 'imagePath', text()))
  const [width, height, size] = ['width', 'height', 'size'].map(name => number(json, name))
  return { id: grant.objectId, ...picturePaths(key), width, height, size, createdAt: tools.now }
}

export function videoOf(tools: Tools, grant: Grant, json: JsonMap): Plain<Video> {
  const cover = pictureSizes(uploaded(tools, grant, readKey(json, 'coverPath', text())))
  return {
    id: grant.objectId,
    videoPath: uploaded(tools, grant, readKey(json, 'videoPath', text())),
    duration: number(json, 'duration'),
    size: number(json, 'size'),
    width: number(json, 'width'),
    height: number(json, 'height'),
    frameCount: number(json, 'frameCount'),
    coverLargePath: cover.large,
    coverMediumPath: cover.medium,
    coverThumbnailPath: cover.thumbnail,
    createdAt: tools.now,
  }
}

/** A voice that a request can name: recognised, synthesised, or one of the phrases that a voice has ready. */
export interface KnownVoice {
  /** Nobody's: a ready phrase, which everybody may send. */
  userId: string
  audioPath: string
  duration: number
  size: number
  text: string
}

export const knownVoices = table<KnownVoice>('knownVoices')

/** Keeps a spoken text under `audioPath`, to be named as `id`. */
export function keepSpeech(
  { world, storage }: Tools,
  id: string,
  speech: Speech,
  voice: Pick<KnownVoice, 'userId' | 'audioPath' | 'text'>,
): KnownVoice {
  storage.put(voice.audioPath, speech.bytes, 'audio/wav')
  const known = { ...voice, duration: speech.duration, size: speech.bytes.length }
  knownVoices(world).set(id, known)
  return known
}

/** Keeps a spoken text as the voice of the thing `objectId`, by whose id it goes, too. */
export function attachSpeech(
  { storage, now }: Pick<Tools, 'storage' | 'now'>,
  ownerId: string,
  objectId: string,
  { bytes, duration }: Speech,
  text: string,
  folderOf = lastingFolder,
) {
  const audioPath = `${folderOf(ownerId, objectId)}/audio/audio`
  storage.put(audioPath, bytes, 'audio/wav')
  return { id: objectId, audioPath, duration, size: bytes.length, asrContent: text, createdAt: now }
}

/** A recording as it was uploaded, measured; a bare recording gets the header without which nothing plays it. */
export async function measureRecording({ storage }: Tools, key: string) {
  const stored = storage.get(key)
  if (!stored) throw new Refusal(6020, '文件上传失败，请重试')
  const recording = await buffer(stored.read())
  const playable = withWaveHeader(recording)
  if (playable !== recording) storage.put(key, playable, 'audio/wav')
  return { size: playable.length, duration: waveDuration(playable) }
}

/** Where a request names its voice. The other fields may still hold one that the user has removed. */
const voiceFields: Record<number, string | undefined> = {
  [AudioType.Raw]: 'asrRequestId',
  [AudioType.AIClone]: 'ttsCloneRequestId',
  [AudioType.AICommon]: 'commonAudioId',
}

/**
 * The voice that a request names, as a part of the thing `objectId`: its file is copied there. None when the request
 * has no voice.
 */
export async function voiceOf(
  call: Call,
  objectId: string,
  folderOf = lastingFolder,
): Promise<Plain<Audio> | undefined> {
  const { body, storage, user, world, now } = call
  // Requests that take only recordings don't say so.
  const field = voiceFields[body.read('audioType', integer(AudioType.Raw))]
  const id = field && body.text(field)
  if (!id) return undefined
  const voice = knownVoices(world).get(id)
  if (!voice || (voice.userId && voice.userId !== user.id)) throw new Refusal(6021, '语音已失效，请重新录制')
  const { duration, size, text: asrContent } = voice
  const audioPath = `${folderOf(user.id, objectId)}/audio/audio`
  const stored = storage.get(voice.audioPath)
  if (stored) storage.put(audioPath, await buffer(stored.read()), stored.type)
  return { id: world.newId(), audioPath, duration, size, asrContent, createdAt: now }
}

/** As `voiceOf`, for things that are nothing without their voice. */
export async function requiredVoiceOf(
  call: Call,
  objectId: string,
  folderOf = lastingFolder,
): Promise<Plain<Audio>> {
  const voice = await voiceOf(call, objectId, folderOf)
  if (!voice) throw new Refusal(6021, '语音已失效，请重新录制')
  return voice
}

export function coverPaths(key: string) {
  const { large, medium, thumbnail } = pictureSizes(key)
  return { coverLarge: large, coverMedium: medium, coverThumbnail: thumbnail }
}
