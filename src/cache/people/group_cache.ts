import { OwnChanges } from '../../answers/own_changes'
import { Synchronisation } from '../../answers/synchronisation'
import { eventBus } from '../../eventbus/event_bus'
import { GroupsChangeEvent } from '../../eventbus/events'
import { account } from '../../model/account'
import { Group } from '../../model/group'
import { HttpApi } from '../../net/http_api'
import type { Reply } from '../../net/http_api/endpoint'
import { isUnsure } from '../../net/response/failure_code'
import { PreferenceData } from '../../utils/preferences'
import type { Query } from '../database/database'
import { oneOf, RecordTable } from '../database/record_table'
import { storeReply } from '../database/store_reply'

const table = new RecordTable("'group'", Group, {
  group_id: ['id', 'TEXT UNIQUE'],
  name: 'TEXT',
  member_ids: 'JSON',
  created_at: 'INTEGER',
  updated_at: 'INTEGER',
  deleted_at: 'INTEGER',
})

const sync = new Synchronisation({
  flag: PreferenceData.isGroupsSync,
  fetch: storeReply(
    () => HttpApi.getGroupsWithMembers(),
    ({ groups }) => table.replaceAll(groups.map(group => table.toMap(group))),
  ),
  event: GroupsChangeEvent,
})

const tellChange = () => eventBus.fireOnce(new GroupsChangeEvent())
const edits = new OwnChanges<Group>()
edits.watch(tellChange)

/** With the edits that are on their way. Those that were taken are in the table. */
const find = async (query?: Query) =>
  (await table.find({ ...query, orderBy: 'id' })).map(group => edits.applyTo(group, edits.mark))

/** The user's own named sets of friends. */
export const GroupCache = {
  createTableIfNotExists: () => table.open(),

  getGroups: (): Promise<Group[]> => find(),

  queryGroupByIds: (ids: string[]): Promise<Group[]> => find(oneOf('group_id', ids)),

  /** Sends a new name and new members, which all screens show at once. */
  async saveGroup(groupId: string, groupName: string, memberIds: string[]) {
    const saved = await edits.save(groupId, { name: groupName, memberIds }, async () => {
      const reply = await HttpApi.updateGroup({ groupId, groupName, memberIds })
      if (reply.code === 0) await GroupCache.updateGroup(reply.group)
      return reply
    })
    if (saved && isUnsure(saved)) await sync.runAnew()
    return saved
  },

  /** Tells whether the server has it no more. */
  async deleteGroup(group: Group): Promise<boolean> {
    const isSameAccount = account.watch()
    const reply = await HttpApi.deleteGroup({ groupId: group.id })
    if (isSameAccount() && reply.code === 0) await GroupCache.removeGroup(group)
    if (isSameAccount() && isUnsure(reply)) await sync.runAnew()
    return !isSameAccount() || (await GroupCache.queryGroupByIds([group.id])).length === 0
  },

  async addGroup(group: Group): Promise<void> {
    sync.noteChange()
    const database = await table.open()
    await database.batch([table.put('group_id', table.toMap(group))])
    tellChange()
  },

  async updateGroup(group: Group): Promise<void> {
    sync.noteChange()
    const database = await table.open()
    await database.update(table.name, table.toMap(group), 'group_id = ?', [group.id])
  },

  async removeGroup({ id }: Group): Promise<void> {
    sync.noteChange()
    const database = await table.open()
    await database.delete(table.name, 'group_id = ?', [id])
    tellChange()
  },

  syncGroups: () => sync.run(),
}

/** A group that the user is making. After a lost reply it may be there, and a second request would make another. */
export class NewGroup {
  /** What was asked for without a reply, with the ids of the groups before it. */
  #lost: { groupName: string; known: Set<string>; reply: Reply<{ group: Group }> } | undefined

  /** Gives the group with the reply. */
  async make(groupName: string, memberIds: string[]): Promise<Reply<{ group: Group }> | undefined> {
    const isSameAccount = account.watch()
    const made = await this.#find()
    if (!isSameAccount()) return undefined
    // Another name and other members may have been chosen since.
    if (made) return GroupCache.saveGroup(made.id, groupName, memberIds)
    // Nobody can tell yet whether it is there.
    if (this.#lost && !PreferenceData.isGroupsSync.getValue()) return this.#lost.reply
    const known = this.#lost?.known ?? new Set((await GroupCache.getGroups()).map(({ id }) => id))
    const reply = await HttpApi.addGroupAndMembers({ groupName, memberIds })
    if (!isSameAccount()) return reply
    if (reply.code === 0) await GroupCache.addGroup(reply.group)
    if (!isUnsure(reply)) return reply
    this.#lost = { groupName, known, reply }
    const group = await this.#find()
    return group ? { code: 0, group } : reply
  }

  async #find(): Promise<Group | undefined> {
    if (!this.#lost) return undefined
    const { groupName, known } = this.#lost
    const isSameAccount = account.watch()
    void sync.runAnew()
    // However long that takes: without an answer another group would be made.
    await sync.run()
    const groups = isSameAccount() ? await GroupCache.getGroups() : []
    return groups.find(({ id, name }) => name === groupName && !known.has(id))
  }
}
