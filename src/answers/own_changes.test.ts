import { expect, test } from 'vitest'
import { account } from '../model/account'
import { Group } from '../model/group'
import { OwnChanges } from './own_changes'
import { pause } from '../utils/pause'

/** Friend groups, and a server that answers when it is told to. */
function setUp() {
  const groups = new OwnChanges<Group>()
  const sent: { fields: Partial<Group>; answer: (code: number) => void }[] = []
  const save = (fields: Partial<Group>, whatHolds?: () => Promise<Partial<Group> | undefined>) =>
    groups.save(
      'g',
      fields,
      () => new Promise<{ code: number }>(answer => sent.push({ fields, answer: code => answer({ code }) })),
      whatHolds,
    )
  return { groups, sent, save, old: Group.of({ id: 'g', name: '同事', memberIds: ['a'] }) }
}
const [taken, refused] = [0, 1]

test('a change shows at once, the next one is sent after it, and a refusal takes back only its own', async () => {
  const { groups, sent, save, old } = setUp()
  const shown: string[] = []
  groups.watch(() => shown.push(groups.applyTo(old, 0).name))
  const first = save({ name: '老同事' })
  const second = save({ name: '新同事', memberIds: ['a', 'b'] })
  expect(groups.applyTo(old, 0)).toEqual(Group.of({ id: 'g', name: '新同事', memberIds: ['a', 'b'] }))
  await pause(0)
  expect(sent).toHaveLength(1)

  sent[0]!.answer(taken)
  await first
  await pause(0)
  sent[1]!.answer(refused)
  await second
  expect(groups.applyTo(old, 0)).toEqual(Group.of({ id: 'g', name: '老同事', memberIds: ['a'] }))
  expect(groups.applyTo(Group.of({ id: 'other' }), 0).name).toBe('')
  expect(shown).toEqual(['老同事', '新同事', '新同事', '老同事'])
})

test('after a failure it shows what the server says, or else what it confirmed last', async () => {
  const { groups, sent, save, old } = setUp()
  groups.note('g', { name: '老同事' })
  for (const [held, name] of [
    [undefined, '老同事'],
    [{ name: '新同事' }, '新同事'],
  ] as const) {
    const saving = save({ name: '新同事' }, async () => held)
    await pause(0)
    sent.pop()!.answer(refused)
    expect(await saving).toEqual({ code: refused })
    expect(groups.applyTo(old, 0).name).toBe(name)
  }
})

test('a reply is put right by what was taken after it was asked for, and by nothing older', async () => {
  const { groups, sent, save, old } = setUp()
  const before = groups.mark
  const saving = save({ name: '老同事' })
  const during = groups.mark
  await pause(0)
  sent[0]!.answer(taken)
  await saving
  groups.note('g', { memberIds: [] })
  expect(groups.applyTo(old, before)).toMatchObject({ name: '老同事', memberIds: [] })
  expect(groups.applyTo(old, during)).toMatchObject({ name: '老同事', memberIds: [] })
  expect(groups.applyTo(old, groups.mark)).toBe(old)
})

test('a change that waits for its turn is neither shown nor sent after a sign-out', async () => {
  const { groups, sent, save, old } = setUp()
  const changes = [save({ name: '老同事' }), save({ name: '新同事' })]
  await pause(0)
  account.changed()
  sent[0]!.answer(taken)
  await Promise.all(changes)
  expect(sent).toHaveLength(1)
  expect(groups.applyTo(old, 0)).toBe(old)
})
