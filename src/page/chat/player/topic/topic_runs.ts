import type { Chat } from '../../../../model/chat'
import { ChatType } from '../../../../model/enum/chat_type'
import { plainText, type Run, sender } from '../../../../widget/chat/notice_lines'
import type { PlayGroup, TextItem, VoiceItem } from '../../../../widget/player/play_items'
import { groupPause } from '../../../../widget/player/player'

/** What one person has said without being interrupted. */
export interface TopicRun {
  first: Chat
  /** Names the speaker. A message that is no voice has none, and nothing of it is played. */
  line?: { runs: Run[]; item: TextItem }
  voices: { chat: Chat; item: VoiceItem }[]
}

/** To its player, a whole topic is one group that grows. */
export interface TopicGroup extends PlayGroup {
  runs: TopicRun[]
}

function runFrom(first: Chat, isOpening: boolean): TopicRun {
  const runs = [sender(first), '说']
  const leadIn = isOpening ? 0 : groupPause
  const item: TextItem = { key: `brief${first.id}`, type: 'text', text: plainText(runs), leadIn }
  return { first, line: { runs, item }, voices: [] }
}

export function topicGroupOf(chats: readonly Chat[]): TopicGroup {
  const runs: TopicRun[] = []
  for (const chat of chats) {
    const { id, chatType, audio, sender: speaker } = chat
    if (chatType !== ChatType.Audio || !audio || !speaker) {
      runs.push({ first: chat, voices: [] })
      continue
    }
    const last = runs.at(-1)
    if (!last?.line || last.first.sender?.id !== speaker.id) runs.push(runFrom(chat, !last))
    runs.at(-1)!.voices.push({ chat, item: { key: id, type: 'voice', audio } })
  }
  const items = runs.flatMap(({ line, voices }) => (line ? [line, ...voices].map(({ item }) => item) : []))
  return { runs, items }
}
