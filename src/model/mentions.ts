import { isMap } from './json'

/** The mention of everybody in a group. */
export const mentionAllId = 'all'
export const mentionAllName = '所有人'

/** Mentioned user id to the name written after "@". A text that isn't a JSON object of texts mentions nobody. */
export function readMentions(atUsers: string): Map<string, string> {
  if (!atUsers) return new Map()
  try {
    const names: unknown = JSON.parse(atUsers)
    return new Map(
      Object.entries(isMap(names) ? names : {}).filter(
        (entry): entry is [string, string] => typeof entry[1] === 'string',
      ),
    )
  } catch {
    return new Map()
  }
}

/**
 * Cuts a text so that each mention is a piece of its own; the pieces at odd places are the mentions. Of names that
 * begin alike the longest is meant: "@张三丰" doesn't mention 张三.
 */
export function splitAtMentions(atUsers: Map<string, string>, text: string): string[] {
  const names = [...new Set(atUsers.values())].filter(Boolean).sort((a, b) => b.length - a.length)
  if (!names.length) return [text]
  const anyName = names.map(name => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')).join('|')
  return text.split(new RegExp(`(@(?:${anyName}))`))
}

/** Those who are still mentioned in a text that the user has changed. */
export function mentionsIn(atUsers: Map<string, string>, text: string): Map<string, string> {
  const mentions = new Set(splitAtMentions(atUsers, text).filter((_, index) => index % 2))
  return new Map([...atUsers].filter(([, name]) => mentions.has(`@${name}`)))
}
