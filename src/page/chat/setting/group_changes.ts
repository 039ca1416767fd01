import { lookUp, lookUpsAnswered } from '../../../answers/look_up'
import { replyOrPush } from './reply_or_push'
import { ChatGroupCache } from '../../../cache/groups/chat_group_cache'
import { changeGroup, expectChange, groupEdits, lookUpGroup } from '../../../cache/groups/chat_group_check'
import {
  ChatGroupUpdateEvent,
  ChatSettingSynchronizedEvent,
  UpdateUserInfoEvent,
} from '../../../eventbus/events'
import { account } from '../../../model/account'
import { ChatGroup } from '../../../model/chat_group'
import { SimpleUser } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import type { AnyPageState } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import type { Reply } from '../../../net/http_api/endpoint'
import { BaseResponse } from '../../../net/response/base_response'
import type { ChatGroupMembersResponse } from '../../../net/response/chat_group_responses'
import { isUnsure } from '../../../net/response/failure_code'
import { latestOnly } from '../../../utils/latest_only'
import { showErrorSnackBar } from '../../../utils/message'

/** For `replyOrPush`: the group, once it is stored so. */
const groupOnce = (chatGroup: ChatGroup, isDone: (group: ChatGroup) => boolean) => async () => {
  const stored = await ChatGroupCache.queryById(chatGroup.id)
  return stored && isDone(stored) ? stored : undefined
}

/**
 * Waits for the server's answer to a change, and tells whether it was taken. A refusal is shown. After a success `keep`
 * stores the change, whether or not its screen is still open. Where `isDone` knows the changed group, a push that has
 * brought it is an answer, too.
 */
export async function sendChange<View>(
  request: Promise<Reply<View>>,
  keep: (reply: View) => Promise<unknown> | void,
  about?: { chatGroup: ChatGroup; isDone?: (group: ChatGroup) => boolean },
): Promise<boolean> {
  const isSameAccount = account.watch()
  const { chatGroup, isDone } = about ?? {}
  if (chatGroup) void expectChange(chatGroup.id)
  const reply = await (chatGroup && isDone ? replyOrPush(request, groupOnce(chatGroup, isDone)) : request)
  if (!isSameAccount()) return false
  if (reply instanceof ChatGroup) return true
  if (chatGroup && isUnsure(reply)) void lookUpGroup(chatGroup.id)
  if (reply.code !== 0) {
    showErrorSnackBar(reply.msg)
    return false
  }
  await keep(reply as View)
  return isSameAccount()
}

/** Stores the values that the server has confirmed. */
export const storeFields = (chatGroup: ChatGroup, fields: Partial<ChatGroup>) =>
  changeGroup(chatGroup, { apply: group => Object.assign(group, fields) })

/** The reply to a change was lost. Tells whether the group has it, once `keep` has stored that. */
const lookUpFields = (
  { id: chatGroupId }: ChatGroup,
  isDone: (group: ChatGroup) => boolean,
  keep: (found: ChatGroup) => Promise<unknown>,
) =>
  lookUp(
    () => HttpApi.getChatGroupDetail({ chatGroupId }),
    async reply => {
      const isThere = reply.code === 0 && isDone(reply.chatGroup)
      if (isThere) await keep(reply.chatGroup)
      return isThere
    },
  )

/**
 * Sends new texts of a group, which its screens show from now on; a refusal takes them back. `confirmed` reads what is
 * to be stored, where that isn't a text of its own.
 */
export const saveFields = <View>(
  chatGroup: ChatGroup,
  fields: Partial<ChatGroup>,
  request: () => Promise<Reply<View>>,
  confirmed?: (reply: View) => Partial<ChatGroup>,
) =>
  groupEdits.save(chatGroup.id, fields, async () => {
    const keys = Object.keys(fields) as (keyof ChatGroup)[]
    const isDone = (group: ChatGroup) => keys.every(key => group[key] === fields[key])
    // An earlier try, whose reply was lost, may have got there: what is sent twice is announced twice.
    await lookUpsAnswered()
    const before = (await ChatGroupCache.queryById(chatGroup.id)) ?? chatGroup
    const isSent = !isDone(chatGroup) && isDone(before)
    // The push of what somebody else has written since may have overtaken the reply.
    const isLatest = (group: ChatGroup) => keys.every(key => group[key] === before[key])
    const keep = (inHand: ChatGroup) =>
      changeGroup(inHand, { apply: group => isLatest(group) && Object.assign(group, fields) })
    const reply = isSent ? before : await replyOrPush(request(), groupOnce(chatGroup, isDone))
    const isThere =
      reply instanceof ChatGroup || (isUnsure(reply) && (await lookUpFields(chatGroup, isDone, keep)))
    if (isThere) return new BaseResponse(0, '') as Reply<View>
    if (reply.code !== 0) return reply
    if (confirmed) await storeFields(chatGroup, confirmed(reply as View))
    else await keep(chatGroup)
    return reply
  })

/** Stores who belongs to the group now. */
export const storeMembers = (
  chatGroup: ChatGroup,
  {
    members,
    memberIds,
    membersVersion,
  }: Pick<ChatGroupMembersResponse, 'members' | 'memberIds' | 'membersVersion'>,
) =>
  changeGroup(chatGroup, {
    newMembers: members,
    apply: group => Object.assign(group, { members, memberIds, membersVersion }),
  })

/** Closes a screen and those below it down to the one named, unless the user has gone elsewhere meanwhile. */
export function returnTo(screen: AnyPageState, name: '/chat' | '/chatSetting') {
  const topScreen = appNavigator.open.findLast(route => route.name)
  if (topScreen?.state === screen) appNavigator.popUntil(name)
}

/**
 * Keeps the group that a screen shows up to date; a group that isn't stored stays as it is. `loadMore` reads what the
 * screen shows besides. Gives the function that loads both.
 */
export function followChatGroup(
  screen: AnyPageState,
  holder: { chatGroup: ChatGroup | undefined },
  loadMore?: () => Promise<void>,
): () => Promise<void> {
  const isSameAccount = account.watch()
  const isWanted = () => screen.mounted && isSameAccount()
  const load = latestOnly(async () => {
    const stored = holder.chatGroup && isWanted() && (await ChatGroupCache.queryById(holder.chatGroup.id))
    if (!isWanted()) return
    if (stored) holder.chatGroup = groupEdits.applyTo(stored, groupEdits.mark)
    await loadMore?.()
    screen.redraw()
  })
  screen.endWith(groupEdits.watch(() => void load()))
  screen.listen(ChatGroupUpdateEvent, ({ chatGroupId }) => {
    if (chatGroupId === holder.chatGroup?.id) void load()
  })
  screen.listen(ChatSettingSynchronizedEvent, () => void load())
  screen.listen(UpdateUserInfoEvent, ({ user }) => {
    holder.chatGroup?.updateUser(SimpleUser.fromUser(user))
    screen.redraw()
  })
  return load
}
