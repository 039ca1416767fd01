import { Group } from '../../src/model/group'
import { FailureCode } from '../../src/net/response/failure_code'
import { page, Refusal, route, type Call } from '../api'
import { people, userOf } from '../people'
import { table } from '../world'

const friendGroups = table<Omit<Group, 'toJson'> & { ownerId: string }>('friendGroups')

function ownGroup({ user, body, world }: Call) {
  const group = friendGroups(world).get(body.text('groupId'))
  if (group?.ownerId !== user.id) throw new Refusal(FailureCode.GroupGone, '分组不存在')
  return group
}

route('/group/get_groups_with_members', ({ user, world }) => ({
  groups: [...friendGroups(world).values()]
    .filter(group => group.ownerId === user.id)
    .map(group => Group.of(group)),
}))

route('/group/get_group_members', call => {
  const { memberIds } = ownGroup(call)
  const wanted = call.body.texts('memberIds').filter(id => memberIds.includes(id))
  return { users: wanted.map(id => userOf(call.world, id)) }
})

route('/group/add_group_and_members', ({ user, body, world, now }) => {
  const [id, name, memberIds] = [world.newId(), body.text('groupName'), body.texts('memberIds')]
  const group = { id, name, memberIds, ownerId: user.id, createdAt: now, updatedAt: now, deletedAt: 0 }
  friendGroups(world).set(id, group)
  return { group: Group.of(group) }
})

route('/group/update_group', call => {
  const { body, now } = call
  const changes = { name: body.text('groupName'), memberIds: body.texts('memberIds'), updatedAt: now }
  return { group: Group.of(Object.assign(ownGroup(call), changes)) }
})

route('/group/delete_group', call => {
  friendGroups(call.world).delete(ownGroup(call).id)
})

route('/blacklist/get_blacklist', ({ user, body, world }) => {
  const { users, ...cursor } = page(body, user.blacklist, 'users')
  return { users: users.map(id => userOf(world, id)), ...cursor }
})

route('/blacklist/add_blacklist', ({ user, body, world }) => {
  const addUserIds = body.texts('userIds').filter(id => people(world).has(id) && !user.blacklist.includes(id))
  user.blacklist.unshift(...addUserIds)
  return { addUserIds }
})

route('/blacklist/delete_blacklist', ({ user, body }) => {
  user.blacklist = user.blacklist.filter(id => id !== body.text('userId'))
})
