import type { Statement } from '../../channel/phone'
import { eventBus } from '../../eventbus/event_bus'
import { ChatGroupUpdateEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import type { ChatGroup } from '../../model/chat_group'
import { SessionType } from '../../model/enum/enums'
import type { SimpleUser } from '../../model/user'
import { HttpApi } from '../../net/http_api'
import { FailureCode } from '../../net/response/failure_code'
import { whenOnlineAgain } from '../../answers/when_online'
import { OwnChanges } from '../../answers/own_changes'
import { TurnsByKey } from '../../utils/turns'
import { type Step, whileSignedIn } from '../../utils/while_signed_in'
import { ChatGroupCache, ChatGroupState } from './chat_group_cache'
import { Table } from '../database/record_table'
import { writeSession } from '../conversations/session_table'
import { UserCache } from '../people/user_cache'

const versionKeys = ['membersVersion', 'managersVersion', 'nicknamesVersion'] as const
/** They change whenever the group's members, managers or nicknames do. */
export type Versions = Pick<ChatGroup, (typeof versionKeys)[number]>

export const hasVersions = (group: ChatGroup, versions: Versions) =>
  versionKeys.every(key => group[key] === versions[key])

interface Change {
  newMembers?: SimpleUser[]
  apply: (group: ChatGroup) => void
}

const merged = (ids: string[], removed: string[], added: string[]) => [
  ...new Set([...ids.filter(id => !removed.includes(id)), ...added]),
]

/** For each version that can be out of date, how to learn what has changed. A refusal gives its code. */
const requests: Record<keyof Versions, (group: ChatGroup) => Promise<Change | FailureCode>> = {
  async membersVersion({ id: chatGroupId, memberIds }) {
    const reply = await HttpApi.getChatGroupModifyMembers({ chatGroupId, memberIds })
    if (reply.code !== 0) return reply.code
    const { addMembers, addMemberIds, removeMemberIds, membersVersion } = reply
    const apply = (group: ChatGroup) => {
      group.memberIds = merged(group.memberIds, removeMemberIds, addMemberIds)
      group.membersVersion = membersVersion
    }
    return { newMembers: addMembers, apply }
  },

  async managersVersion({ id: chatGroupId, managerIds }) {
    const reply = await HttpApi.getChatGroupModifyManagers({ chatGroupId, managerIds })
    if (reply.code !== 0) return reply.code
    const { addManagerIds, removeManagerIds, managersVersion } = reply
    const apply = (group: ChatGroup) => {
      group.managerIds = merged(group.managerIds, removeManagerIds, addManagerIds)
      group.managersVersion = managersVersion
    }
    return { apply }
  },

  async nicknamesVersion({ id: chatGroupId }) {
    const reply = await HttpApi.getChatGroupNicknames({ chatGroupId })
    if (reply.code !== 0) return reply.code
    const { nicknames, nicknamesVersion } = reply
    return { apply: group => Object.assign(group, { nicknames, nicknamesVersion }) }
  },
}

/** Gives nothing when the reply can't be read. */
const ask = <T>(step: Step, request: () => Promise<T>): Promise<T | undefined> =>
  step(() => request().catch(() => undefined))

enum Result {
  UpToDate,
  /** Something couldn't be fetched. */
  Incomplete,
  /** Without the user, who may still read what came before: nobody tells him more of it. */
  Left,
  Gone,
}

/** What the latest message of each group told of it: others may be stored before it, or while a check runs. */
export const lastTold = new Map<string, ChatGroup>()

enum ListState {
  /** It has been in the news since it was asked for: an answer knows all that was heard before. */
  InTheNews,
  /** Each of many changes may want it, but it is asked for once at each return of the connection. */
  Unanswered,
}
/** Of all lists that may have changed, and of groups of which the phone has only heard. */
const listStates = new Map<string, ListState>()
const listOf = (groupId: string, key: keyof Versions | 'whole') => `${groupId} ${key}`

function noteNews(groupId: string) {
  for (const key of [...versionKeys, 'whole'] as const)
    listStates.set(listOf(groupId, key), ListState.InTheNews)
}

/** Stores a group of which the phone has only heard, and puts it into the conversation list. */
async function fetchGroup(chatGroupId: string, step: Step): Promise<Result> {
  // The reply is newer than every message that has come.
  lastTold.delete(chatGroupId)
  const reply = await ask(step, () => HttpApi.getChatGroupDetail({ chatGroupId }))
  if (reply?.code === FailureCode.ChatGroupGone) return Result.Gone
  if (reply?.code === FailureCode.ChatGroupLeft) return Result.Left
  const chatGroup = reply?.code === 0 && (await ask(step, async () => reply.chatGroup))
  if (!chatGroup) return Result.Incomplete
  await Promise.all([
    UserCache.insertOrUpdateSimpleUsers(chatGroup.members),
    ChatGroupCache.insertListed(chatGroup),
  ])
  return Result.UpToDate
}

/** Each of many changes of an unknown group wants all of it. */
async function fetchOnce(groupId: string, step: Step): Promise<Result> {
  const whole = listOf(groupId, 'whole')
  if (listStates.get(whole) === ListState.Unanswered) return Result.Incomplete
  listStates.delete(whole)
  const result = await fetchGroup(groupId, step)
  if (result === Result.Incomplete && !listStates.has(whole)) listStates.set(whole, ListState.Unanswered)
  return result
}

async function fetchChanges(group: ChatGroup, versions: Versions, step: Step): Promise<Result> {
  let result = Result.UpToDate
  for (const key of versionKeys) {
    const list = listOf(group.id, key)
    const state = listStates.get(list)
    if (group[key] === versions[key] || state === undefined) continue
    if (state === ListState.Unanswered) {
      result = Result.Incomplete
      continue
    }
    listStates.delete(list)
    const answer = await ask(step, () => requests[key](group))
    if (answer === FailureCode.ChatGroupLeft) {
      await store(group.id, { apply: endMembership }, step)
      return Result.UpToDate
    }
    // There is nothing more to learn: a message tells its last members that it is over.
    if (answer === FailureCode.ChatGroupGone) return Result.UpToDate
    if (typeof answer === 'object') await store(group.id, answer, step)
    else {
      // Before the other lists: the server may be there again while they are still on their way.
      followWhenOnline()
      if (!listStates.has(list)) listStates.set(list, ListState.Unanswered)
      result = Result.Incomplete
    }
  }
  return result
}

async function store(
  groupId: string,
  { newMembers = [], apply }: Change,
  step: Step,
  whenNotStored?: ChatGroup,
) {
  await step(() => UserCache.insertOrUpdateSimpleUsers(newMembers))
  // Other things about the group may have been stored while the reply was on its way.
  const group = await step(() => ChatGroupCache.queryById(groupId))
  if (group) return ChatGroupCache.change(group, apply)
  if (!whenNotStored) return
  apply(whenNotStored)
  // Its first message may have come before it was known, and so couldn't put it into the list.
  const { isChatGroupMember } = whenNotStored
  await step(() => ChatGroupCache[isChatGroupMember ? 'insertListed' : 'insertOrUpdate'](whenNotStored))
}

const turns = new TurnsByKey()

/** Changes of one group run one after another, since each changes lists as it has read them. */
async function inTurn(groupId: string, change: (step: Step) => Promise<void>): Promise<void> {
  const isCurrent = account.watch()
  await turns.take(groupId, () => whileSignedIn(change, isCurrent))
}

/** Ends when what is being asked about a group has been stored, or couldn't be. */
export const groupChecked = (groupId: string): Promise<void> => turns.take(groupId, () => {})

/** The news of a change comes only once: it waits here until the group has followed it, also for the next start. */
export const missedChanges = new Table('missed_change', [
  'group_id TEXT',
  'versions TEXT, UNIQUE (group_id, versions)',
])

const toText = ({ membersVersion, managersVersion, nicknamesVersion }: Versions) =>
  JSON.stringify({ membersVersion, managersVersion, nicknamesVersion } satisfies Versions)

/** Remembers a change until `checkGroup` is done with it, unless the stored group has these versions. */
export const keepChange = (groupId: string, versions: Versions): Statement => ({
  sql: `INSERT OR IGNORE INTO ${missedChanges.name} (group_id, versions) SELECT ?1, ?2 WHERE NOT EXISTS
    (SELECT 1 FROM chat_group WHERE chat_group_id = ?1
      AND members_version = ?3 AND managers_version = ?4 AND nicknames_version = ?5)`,
  args: [groupId, toText(versions), ...versionKeys.map(key => versions[key])],
})

async function remember(groupId: string, told: Versions, result: Result) {
  const versions = toText(told)
  const database = await missedChanges.open()
  if (result === Result.Incomplete) {
    await database.insert(missedChanges.name, { group_id: groupId, versions }, 'IGNORE')
  } else {
    // Only these: older news can come late, while newer ones wait.
    await database.delete(missedChanges.name, 'group_id = ? AND versions = ?', [groupId, versions])
  }
}

/** Brings a stored group up to these versions, or stores it and puts it into the conversation list. */
function follow(groupId: string, versions: Versions, isNews: boolean): Promise<void> {
  return inTurn(groupId, async step => {
    const group = await step(() => ChatGroupCache.queryById(groupId))
    const result = await step(() => (group ? fetchChanges(group, versions, step) : fetchOnce(groupId, step)))
    await step(() => remember(groupId, versions, result))
    if (result === Result.Gone) return
    if (result === Result.Incomplete) followWhenOnline()
    const toldMeanwhile = group ? undefined : lastTold.get(groupId)
    if (toldMeanwhile) await step(() => ChatGroupCache.updateBasicInfo(toldMeanwhile))
    if (!group && isNews && result !== Result.UpToDate)
      await step(() => writeSession(groupId, SessionType.Group))
    eventBus.fire(new ChatGroupUpdateEvent(groupId))
  })
}

/** Under way or waiting for their turn: all messages of a busy group may want the same. */
const checks = new Map<string, Promise<void>>()

/** Follows a group that is in the news. One that isn't known is listed even if the server tells nothing of it now. */
export function checkGroup(groupId: string, versions: Versions): Promise<void> {
  const key = [account.loginUserId, groupId, toText(versions)].join()
  const running = checks.get(key)
  if (running) return running
  noteNews(groupId)
  const check = follow(groupId, versions, true).finally(() => checks.delete(key))
  checks.set(key, check)
  return check
}

/** As `checkGroup`, for whom nobody waits: ends once the change can't be missed any more. */
export async function noteChange(groupId: string, versions: Versions): Promise<void> {
  const isCurrent = account.watch()
  const database = await missedChanges.open()
  await database.batch([keepChange(groupId, versions)])
  if (isCurrent()) void checkGroup(groupId, versions)
}

const unknown = '?'

const anyVersions = { membersVersion: unknown, managersVersion: unknown, nicknamesVersion: unknown }

/**
 * A change of a group is being sent: if its reply comes to nobody any more, the group is asked for at the next start. One
 * that isn't stored is left alone: the user may only be asking to join it.
 */
export async function expectChange(groupId: string): Promise<void> {
  const database = await missedChanges.open()
  const sql = `INSERT OR IGNORE INTO ${missedChanges.name} (group_id, versions)
    SELECT chat_group_id, ? FROM chat_group WHERE chat_group_id = ?`
  await database.batch([{ sql, args: [toText(anyVersions), groupId] }])
}

/** The reply to a change of a group was lost: its lists are asked for as soon as that is possible. */
export async function lookUpGroup(groupId: string): Promise<void> {
  const isCurrent = account.watch()
  if ((await ChatGroupCache.queryById(groupId)) && isCurrent()) await noteChange(groupId, anyVersions)
}

/**
 * When the home screen opens, and when the connection returns: asks for what couldn't be fetched before. A group that
 * the user has taken off the conversation list since stays off.
 */
export async function followGroups(): Promise<void> {
  const isCurrent = account.watch()
  const database = await missedChanges.open()
  // Of a group that is over the server tells nothing any more.
  const ended = `SELECT chat_group_id FROM chat_group WHERE state = ${ChatGroupState.Dissolved}`
  const rows = await database.query(missedChanges.name, { where: `group_id NOT IN (${ended})` })
  const missed = rows.map(row => ({
    id: String(row.group_id),
    versions: JSON.parse(String(row.versions)) as Versions,
  }))
  for (const { id } of missed) noteNews(id)
  for (const { id, versions } of missed) if (isCurrent()) await follow(id, versions, false)
}

/**
 * For whoever waits for a group that may be a new one: those that the phone has only heard of are asked for at once, also
 * where an earlier request still hangs, as after a sleep.
 */
export async function fetchUnknownGroups(): Promise<void> {
  const isCurrent = account.watch()
  const database = await missedChanges.open()
  const rows = await database.query(missedChanges.name, {
    where: 'group_id NOT IN (SELECT chat_group_id FROM chat_group)',
  })
  const fetch = (id: string) =>
    whileSignedIn(async step => {
      if ((await fetchGroup(id, step)) === Result.UpToDate) eventBus.fire(new ChatGroupUpdateEvent(id))
    }, isCurrent)
  await Promise.all([...new Set(rows.map(row => String(row.group_id)))].map(fetch))
}

const followWhenOnline = whenOnlineAgain(() => void followGroups())

/** What the user changes of groups: their screens show it at once, and a refusal takes it back. */
export const groupEdits = new OwnChanges<ChatGroup>()

/**
 * Stores a change that the server has confirmed, and tells the group's screens. The record in hand takes it, too. That
 * may be an old one, so it is itself stored only where the store has none.
 */
export function changeGroup(inHand: ChatGroup, change: Change): Promise<void> {
  const { id } = inHand
  return inTurn(id, async step => {
    const before = await step(() => ChatGroupCache.queryById(id))
    await step(() => store(id, change, step, inHand))
    if (before && !hasVersions(before, inHand)) {
      // News has come since the user saw the group, and may have overtaken this reply: whatever differs is asked for anew.
      noteNews(id)
      await step(() => noteChange(id, before))
    }
    change.apply(inHand)
    eventBus.fire(new ChatGroupUpdateEvent(id))
  })
}

export function dropLoginUser(group: ChatGroup) {
  group.memberIds = group.memberIds.filter(id => id !== account.loginUserId)
  group.managerIds = group.managerIds.filter(id => id !== account.loginUserId)
}

/**
 * The signed-in user isn't a member any more. The lists may come from an answer that knew of his return already, whose
 * news is still to come: they are asked for anew then.
 */
export function endMembership(group: ChatGroup) {
  dropLoginUser(group)
  group.state = ChatGroupState.Removed
  group.membersVersion = group.managersVersion = ''
  noteNews(group.id)
}

export const removeLoginUser = (groupId: string): Promise<void> =>
  inTurn(groupId, step => store(groupId, { apply: dropLoginUser }, step))

/** A message has told that the signed-in user isn't a member any more, unless a later one has told of the return. */
export const leaveGroup = (removedFrom: ChatGroup): Promise<void> =>
  inTurn(removedFrom.id, async step => {
    const { id } = removedFrom
    const isBack = (lastTold.get(id)?.state ?? ChatGroupState.Removed) !== ChatGroupState.Removed
    // In any case the state becomes what the list of members says.
    await step(() =>
      isBack ? store(id, { apply() {} }, step) : store(id, { apply: endMembership }, step, removedFrom),
    )
    eventBus.fire(new ChatGroupUpdateEvent(id))
  })
