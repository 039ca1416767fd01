import { Group } from '../model/group'
import { HttpApi } from '../net/http_api'
import { PreferenceData } from '../utils/preferences'
import { oneOf, RecordTable } from './record_table'
import { storeReply, Synchronisation } from './synchronisation'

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
})

/** The user's own named sets of friends. */
export const GroupCache = {
  createTableIfNotExists: () => table.open(),

  getGroups: (): Promise<Group[]> => table.find({ orderBy: 'id' }),

  queryGroupByIds: (ids: string[]): Promise<Group[]> =>
    table.find({ ...oneOf('group_id', ids), orderBy: 'id' }),

  async addGroup(group: Group): Promise<void> {
    sync.noteChange()
    const database = await table.open()
    await database.batch([table.put('group_id', table.toMap(group))])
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
  },

  syncGroups: () => sync.run(),
}
