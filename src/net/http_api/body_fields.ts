import { AudioType, SessionType } from '../../model/enum/enums'
import { indexOf, integer, mapOf, text, type Field } from '../../model/json'

/** Yes and no as 1 and 0; where a request wants true and false, it uses `flag`. */
export const oneOrZero = (): Field<boolean> => ({
  absent: () => false,
  read: (value, key) => integer().read(value, key) === 1,
  write: Number,
})

/** A field that names what a request is about: of two changes of the same thing, the later one counts. */
export const naming = <T>(field: Field<T>): Field<T> & { isNaming: true } => ({ ...field, isNaming: true })
export const id = () => naming(text())

export const conversation = { sessionId: id(), sessionType: indexOf(SessionType) }

/** User id to the name that stands after the at sign. */
export const atUsers = mapOf(text())

/** An AI voice is addressed by these three together. */
export const speaker = { modelId: id(), modelType: integer(), speakerId: id() }
/** Where a voice is what is chosen, and not what is changed. */
export const chosenSpeaker = { modelId: text(), modelType: integer(), speakerId: text() }

/** A voice that goes with something sent: the caller gives the `fields` of its `Voice`, or nothing for none. */
export const voice = {
  asrRequestId: '',
  ttsCloneRequestId: '',
  modelId: '',
  modelType: 0,
  speakerId: '',
  commonAudioId: '',
  audioType: AudioType.UnKnown as AudioType,
}
