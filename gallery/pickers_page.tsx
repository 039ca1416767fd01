/*
 * Opens the people pickers in their variants over a made-up crowd of 2,000, and shows a single
 * person row and a VirtualGrid on the page itself. An opener passes its arguments to
 * appNavigator.show; PickerState reads them to choose its people, its locked rows and its way of
 * selecting, and the same arguments are spread into PeoplePicker as props. The mention sheet uses
 * the same crowd through its own state.
 */
import { User } from '../src/model/user'
import { appNavigator } from '../src/navigation/navigator'
import { page } from '../src/navigation/page_state'
import { routeKinds } from '../src/navigation/route_kinds'
import { Next } from '../src/widget/bars'
import { VirtualGrid } from '../src/widget/lists/virtual_lists'
import { AddFriendButton } from '../src/widget/people/add_friend_button'
import { NoFriendsView, SyncFriendsTip } from '../src/widget/people/friend_tips'
import { MentionSheet, PeoplePicker } from '../src/widget/people/people_picker'
import { MentionPickerState, PeoplePickerState } from '../src/widget/people/people_picker_state'
import type { PeopleSource } from '../src/widget/people/people_sources'
import { PersonRow } from '../src/widget/people/person_row'
import { people } from './demo'
import { Openers } from './openers'
import { Shown } from './phone'
import { stage } from './stage'

const surnames = [...Array.from('安白陈邓范高何金孔李马牛欧潘钱任孙唐王许杨张'), 'Amy ', '7号']
/**
 * Cycles through the 24 surnames and puts the index at the end, so names are unique. Index 25
 * gives 白小明25 with no description, as 25 % 5 is 0. Every fiftieth, from index 0, repeats the given
 * name 12 times to test a name too long for its row.
 */
const crowd = Array.from({ length: 2000 }, (_, index) =>
  User.of({
    id: `user${index}`,
    name: `${surnames[index % surnames.length]}${'小明'.repeat(index % 50 ? 1 : 12)}${index}`,
    avatarThumbnail: people[index % 3]!.avatarThumbnail,
    description: '今天也要好好吃饭。'.repeat(index % 5),
  }),
)
/**
 * Finds by a plain, case-sensitive match anywhere in the name: "amy" finds nobody, "Amy" does.
 */
const among = (users: User[]): PeopleSource => ({
  load: async () => users,
  find: async key => users.filter(user => user.name.includes(key)),
})

type Props = Omit<Parameters<typeof PeoplePicker>[0], 'state' | 'title'>

class PickerState extends PeoplePickerState<Props & { users?: User[]; isWaiting?: boolean }> {
  /**
   * The ?? lets an empty users array through, which is how the "nobody" opener gets its empty
   * list; only a missing one falls back to the crowd.
   */
  source = () => among(this.args.users ?? crowd)

  override initState() {
    // Leaves out the base class's start, so the picker stays in its waiting view.
    if (this.args.isWaiting) this.isWaiting = true
    else super.initState()
  }

  override isLocked({ name }: User) {
    // The crowd's names end in their index, so this locks 2, 12, 22 and so on, one in ten, and
    // only for a look that says how locked rows are drawn.
    return this.args.look?.lockedLook !== undefined && name.endsWith('2')
  }

  override tap(user: User) {
    // With the check mark a tap replaces the whole selection, so no more than one person is
    // chosen; other marks keep the base class's behaviour.
    if (this.args.look?.mark === 'check') this.selectedUserIds = [user.id]
    else super.tap(user)
  }
}

const Picker = page(PickerState, ({ state }) => (
  <PeoplePicker
    {...state.args}
    state={state}
    title="选择好友"
    action={<Next text="确定" isReady={state.selectedUserIds.length > 0} onTap={() => state.pop()} />}
    waitingView={<SyncFriendsTip />}
    emptyView={<NoFriendsView />}
  />
))

class SheetState extends MentionPickerState {
  source = () => among(crowd)
}
const Sheet = page(SheetState, ({ state }) => <MentionSheet state={state} />)

/**
 * Returns the function that a button calls, so no picker is made until then.
 */
const picker = (args: PickerState['args']) => () => appNavigator.show(Picker, args, routeKinds.sheet)
const openers = {
  avatarStrip: picker({ hasAvatarStrip: true, look: { mark: 'tick', lockedLook: 'green' } }),
  floatingBar: picker({
    isSearchPinned: false,
    hasFloatingBar: true,
    look: { mark: 'tick', lockedLook: 'black' },
  }),
  onlyOne: picker({ look: { mark: 'check' } }),
  waiting: picker({ isWaiting: true }),
  nobody: picker({ users: [] }),
  mention: () => appNavigator.show(Sheet, undefined, routeKinds.mentionSheet),
}

/** Lists of 2,000 people, and their rows. */
export default stage(() => (
  <>
    <Openers openers={openers} />
    <Shown name="PersonRow with AddFriendButton">
      <PersonRow
        user={people[1]!}
        avatarSize={40}
        onTap={() => {}}
        trailing={<AddFriendButton user={people[1]!} />}
      />
    </Shown>
    <Shown name="VirtualGrid">
      <div style="height: 200px; overflow-y: auto">
        <VirtualGrid items={crowd} keyOf={user => user.id} columns={4} gap={2}>
          {(_, index) => <div style="height: 100%; background: #fff">{index}</div>}
        </VirtualGrid>
      </div>
    </Shown>
  </>
))
