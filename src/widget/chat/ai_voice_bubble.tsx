import { Audio } from '../../model/audio'
import { AudioChatItem } from '../audio/audio_chat_control'
import { voicePlayId } from './chat_kinds'

/** The gradients of the bubbles in a chat with an AI. They let a little of what lies behind shine through. */
export const ownBubbleColors = ['#d7ff24e6', '#cffc41e6', '#cffc41e6']
export const aiBubbleColors = ['#ffffffe6', '#fff']

const noAudio = Audio.of({})

interface AIVoiceBubbleProps {
  /** Of the message, or of an opening line's audio. It plays under `voicePlayId(id)`. */
  id: string
  audio: Audio | undefined
  isOwn: boolean
  /** Unless it is being made or has timed out, when nothing is said. */
  playable?: boolean
  isGenerating?: boolean
  isTimeout?: boolean
  isFailed?: boolean
}

/** A voice with its text in a chat with an actor or a stand-in: lime for the user, white for the AI. */
export const AIVoiceBubble = ({
  id,
  audio = noAudio,
  isOwn,
  isGenerating = false,
  isTimeout = false,
  isFailed = false,
  playable = !isGenerating && !isTimeout,
}: AIVoiceBubbleProps) => (
  <AudioChatItem
    {...{ audio, playable, isGenerating, isTimeout, isFailed }}
    audioId={voicePlayId(id)}
    isSender={isOwn}
    colors={ownBubbleColors}
    otherColors={aiBubbleColors}
    borderRadius="20px"
  />
)
