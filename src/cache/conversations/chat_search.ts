import type { SqlValue } from '../../channel/phone'
import { type ChatType, chatTypesThat, voiceChatTypes } from '../../model/enum/chat_type'
import { contains } from '../database/record_table'

interface Condition {
  where: string
  args: SqlValue[]
}

export const ofTypes = (types: ChatType[]) => `c.chat_type IN (${types.join(', ')})`

const textChatTypes = chatTypesThat(({ holds }) => holds === 'text')

/**
 * The messages that contain a key: in their text, where the case of ASCII letters doesn't matter, or in what was
 * recognised in their voice. Reading a voice's JSON is slow, so its text must hold the key first, written as JSON.
 */
export function containsKey(key: string): Condition {
  const keyInJson = JSON.stringify(key).slice(1, -1)
  const inText = contains('c.content', key)
  return {
    where: `(${ofTypes(textChatTypes)} AND ${inText.where}
      OR ${ofTypes(voiceChatTypes)} AND instr(c.audio, ?)
        AND instr(json_extract(NULLIF(c.audio, ''), '$.asrContent'), ?))`,
    args: [...inText.args, keyInJson, key],
  }
}
