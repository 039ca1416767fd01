import { ChatGroup } from '../../../model/chat_group'
import { ObjectType } from '../../../model/enum/enums'
import { FormatError, integer, map, readKey, record, required, text } from '../../../model/json'
import { User } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import type { AnyPageState } from '../../../navigation/page_state'
import type { ScanQRCodeResponse } from '../../../net/response/user_responses'
import { configuration } from '../../../utils/configuration'

/**
 * The address to look a code up at, if the code is one of ours: the request carries the user's token, and its reply
 * is believed. The beginning of the whole address is compared, since a `blob:` address has our origin too.
 */
export function addressOf(code: string): string | undefined {
  const href = URL.canParse(code) ? new URL(code).href : ''
  return href.startsWith(`${configuration.apiOrigin}/`) ? href : undefined
}

type Opening = (scanner: AnyPageState) => Promise<unknown>

/** For each kind of thing that has a code: reads it, and says what takes the scanner's place. */
const openings: Partial<Record<ObjectType, (object: unknown) => Opening>> = {
  [ObjectType.Media](object) {
    const mediaId = readKey({ object }, 'object', required(text()))
    return scanner => appNavigator.leaveFor(scanner, '/mediaDetail', { mediaId, albumIndex: 0 })
  },
  [ObjectType.User](object) {
    const user = readKey({ object }, 'object', required(record(User)))
    return scanner => appNavigator.leaveFor(scanner, '/user_profile', { user })
  },
  [ObjectType.ChatGroup](object) {
    const invitation = map().read(object, 'object')
    const group = readKey(invitation, 'chatGroup', required(map()))
    const card = {
      chatGroup: ChatGroup.fromJson(group),
      totalMemberCount: readKey(group, 'totalMemberCount', required(integer())),
      profileId: readKey(invitation, 'profileId', required(text())),
      message: '',
    }
    return scanner => appNavigator.leaveFor(scanner, '/chatGroupDetailDialog', card)
  },
  [ObjectType.AISpeaker](object) {
    const json = map().read(object, 'object')
    const voice = {
      modelId: readKey(json, 'modelId', required(text())),
      modelType: readKey(json, 'modelType', required(integer())),
      speakerId: readKey(json, 'speakerId', required(text())),
    }
    return scanner => appNavigator.leaveFor(scanner, '/ai_speaker_detail', voice)
  },
}

/** Nothing for another kind of thing, or a reply of the wrong form. */
export function openingOf(reply: ScanQRCodeResponse): Opening | undefined {
  try {
    return openings[reply.objectType]?.(reply.object)
  } catch (error) {
    if (error instanceof FormatError) return undefined
    throw error
  }
}
