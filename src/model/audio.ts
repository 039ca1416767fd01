import { integer, isMap, JsonRecord, text } from './json'

/** A recorded or spoken voice. */
export class Audio extends JsonRecord {
  id = ''
  /** The storage key, or the local path of a voice that isn't uploaded yet. */
  audioPath = ''
  /** In microseconds. */
  duration = 0
  size = 0
  /** What was recognised in the voice. */
  asrContent = ''
  /** What the user made of the recognised text; empty when untouched. */
  editContent = ''
  createdAt = 0

  static override fields = this.table<Audio>({
    id: text(),
    audioPath: text(),
    duration: integer(),
    size: integer(),
    asrContent: text(),
    editContent: text(),
    createdAt: integer(),
  })

  /** What it says, with the user's correction. */
  get text(): string {
    return this.editContent || this.asrContent
  }
}

/** Whether a JSON value is a voice that can be played; messages and posts take no other. */
export const hasAudioPath = (value: unknown) => isMap(value) && Boolean(value.audioPath)
