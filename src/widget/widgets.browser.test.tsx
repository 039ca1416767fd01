import { render } from 'preact'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { newPhone, signIn } from '../testing/account'
import { UserCache } from '../cache/people/user_cache'
import { eventBus } from '../eventbus/event_bus'
import { FriendModifyEvent, FriendRemarkUpdateEvent, FriendSynchronizedEvent } from '../eventbus/events'
import { account } from '../model/account'
import { RelationType } from '../model/enum/enums'
import { readMentions } from '../model/mentions'
import { SimpleUser, User } from '../model/user'
import { delivered } from '../testing/delivery'
import { showSnackBar } from '../utils/message'
import { PreferenceData } from '../utils/preferences'
import { BottomMenuAction, showBottomMenu } from './dialogs/bottom_menu'
import { confirmDialog } from './dialogs/confirm_dialog'
import { EditorFrame } from './editor/editor'
import { Header } from './avatars/header'
import { MessageOverlay } from './messages/message_overlay'
import { appNavigator } from '../navigation/navigator'
import { NavigatorView } from './shell/navigator_view'
import { page, PageState } from '../navigation/page_state'
import { RemarkText } from './text/remark_text'
import { routeKinds } from '../navigation/route_kinds'
import './styles.css'
import { MentionText } from './text/mention_text'
import { useOwnState } from './use_own_state'

class EmptyState extends PageState<unknown> {}
const EmptyPage = page(EmptyState, () => <button id="below">below</button>)

const app = () => document.getElementById('app')!
const show = (widget: preact.JSX.Element) => render(widget, app())
const button = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('button, [role=link]')].find(
    ({ textContent }) => textContent === name,
  )!

afterEach(() => render(null, app()))
beforeEach(async () => {
  document.body.innerHTML = '<div id="app"></div>'
  await newPhone()
  await signIn('me')
  for (const route of appNavigator.open) appNavigator.remove(route)
  appNavigator.install(
    { '/user_profile': { kind: routeKinds.instant, load: async () => EmptyPage } },
    '/login',
  )
})

test('a mention shows the remark and opens the profile of the one who is meant', async () => {
  await UserCache.insertOrUpdateUser(User.of({ id: 'long', name: '张三丰' }), RelationType.Friend)
  account.userRemarks.set('long', '师父')
  const atUserMap = readMentions('{"short": "张三", "long": "张三丰", "all": "所有人"}')
  show(<MentionText text="@张三丰 @张三 @所有人 [哈哈]" atUserMap={atUserMap} />)
  expect(app().textContent).toBe('@师父 @张三 @所有人 ')
  expect(button('@所有人')).toBeUndefined()

  const opened = async (name: string) => {
    const before = appNavigator.top
    button(name).click()
    await expect.poll(() => appNavigator.top !== before).toBe(true)
    return (appNavigator.top!.args as { user: User }).user
  }
  expect(await opened('@师父')).toMatchObject({ id: 'long', name: '张三丰' })
  expect(await opened('@张三')).toMatchObject({ id: 'short', name: '@张三', userType: 1 })
})

test('what a peer sends malformed is drawn all the same', () => {
  show(
    <>
      <Header avatar="0xFFzzzzzz" size={45} />
      <MentionText text="@张三" atUserMap={readMentions('[1')} />
    </>,
  )
  expect(app().textContent).toBe('@张三')
})

test('a name follows its remark, and the strangers’ tip the friendship, once the friends are known', async () => {
  const user = SimpleUser.of({ id: 'li', name: '李小明' })
  show(<RemarkText user={user} showNotFriendTip />)
  await delivered()
  expect(app().textContent).toBe('李小明')
  PreferenceData.isFriendsSync.setVal(true)
  eventBus.fire(new FriendSynchronizedEvent())
  await expect.poll(() => app().textContent).toBe('李小明(你们还不是好友)')
  account.userRemarks.set('li', '李老师')
  eventBus.fire(new FriendRemarkUpdateEvent('li'))
  await UserCache.insertOrUpdateUser(User.fromSimpleUser(user), RelationType.Friend)
  eventBus.fire(new FriendModifyEvent([]))
  await expect.poll(() => app().textContent).toBe('李老师')
})

test('a question and a menu are answered once, and a message takes no touch', async () => {
  show(
    <>
      <NavigatorView navigator={appNavigator} />
      <MessageOverlay />
    </>,
  )
  void appNavigator.show(EmptyPage, undefined, routeKinds.instant)
  const answer = confirmDialog('退出群聊？', { confirmText: '退出' })
  await expect.poll(() => button('退出')).toBeTruthy()
  button('退出').click()
  button('退出').click()
  expect(await answer).toBe(true)
  expect(appNavigator.open).toHaveLength(1)

  const choices = [showBottomMenu([BottomMenuAction.ShareMedia])]
  await expect.poll(() => button('分享动态')).toBeTruthy()
  button('分享动态').click()
  choices.push(showBottomMenu([]))
  await expect.poll(() => document.querySelectorAll('[role=menu]')).toHaveLength(1)
  button('取消').click()
  expect(await Promise.all(choices)).toEqual([BottomMenuAction.ShareMedia, undefined])

  showSnackBar('已保存')
  const card = () => app().querySelector('[role=status] p')
  await expect.poll(card).toBeTruthy()
  await expect.poll(() => app().querySelectorAll('section')).toHaveLength(1)
  const { x, y } = card()!.getBoundingClientRect()
  expect(document.elementFromPoint(x, y)!.closest('section')).toBeTruthy()
})

test('a question with an action stays open until that has succeeded, runs it once at a time, and can’t be called off', async () => {
  show(<NavigatorView navigator={appNavigator} />)
  void appNavigator.show(EmptyPage, undefined, routeKinds.instant)
  const runs: ((hasSucceeded: boolean) => void)[] = []
  const answer = confirmDialog('解散群聊？', {
    confirmText: '解散',
    action: () => new Promise(end => runs.push(end)),
  })
  await expect.poll(() => button('解散')).toBeTruthy()
  button('解散').click()
  button('解散').click()
  expect(runs).toHaveLength(1)
  await expect.poll(() => button('解散').ariaBusy).toBe('true')
  button('取消').click()
  appNavigator.back()
  runs[0]!(false)
  await expect.poll(() => button('解散').ariaBusy).toBe('false')
  expect(appNavigator.open).toHaveLength(2)
  button('解散').click()
  runs[1]!(true)
  expect(await answer).toBe(true)
  expect(appNavigator.open).toHaveLength(1)
})

test('an editor shows that it saves, but not for what comes at once', async () => {
  const state = { pop() {}, finish: async () => {}, isBusy: true }
  show(
    <EditorFrame state={state} title="备注">
      {null}
    </EditorFrame>,
  )
  const sign = app().querySelector('[role=progressbar]')!
  expect(sign.checkVisibility({ visibilityProperty: true })).toBe(false)
  await expect.poll(() => sign.checkVisibility({ visibilityProperty: true })).toBe(true)
})

test('a part that leaves before it was ever painted ends its state all the same', () => {
  let own!: EmptyState
  function Part() {
    own = useOwnState(EmptyState, undefined)
    return null
  }
  show(<Part />)
  render(null, app())
  expect(own.mounted).toBe(false)
})
