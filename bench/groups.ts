/*
 * Times two screens on one slow phone whose account has 2,000 friends: first the picker, then the
 * member list of a group that is created through the server in between. Both go through the same
 * loop, which taps, waits for the first matching element, goes back, and gives the median of five
 * rounds as text.
 */
import { button, openConversation, pressBack } from '../e2e/steps'
import { type Figure, median, milliseconds, timeUntil } from './figure'
import { onSlowPhone } from './slow_phone'

const rounds = 5
const groupSize = 500

/** The picker that creates a group, and the page of a large group's members. */
export function measureGroups(): Promise<Figure[]> {
  return onSlowPhone({ friends: 2000 }, async ({ page, server, me }) => {
    /** Opens a screen again and again, and goes back from it. */
    async function timeOpening(name: string, route: string, selector: string) {
      const times: number[] = []
      while (times.length < rounds) {
        times.push(await timeUntil(button(page, name), `[data-route="${route}"] ${selector}`))
        // The next round can tap the same button only once the screen before it is back in front.
        await pressBack(page, route)
      }
      return milliseconds(median(times))
    }

    await button(page, '好友').tap()
    const picker = await timeOpening('创建群聊', '/addChatGroup', '[role=checkbox]')

    const { users } = await server.as<{ users: { id: string }[] }>(me.id, '/friend/get_friends')
    const friendIds = users.map(({ id }) => id).filter(id => id !== me.id)
    // 1 - 500 is -499, so this takes the last 499 friends; with the account itself they make the
    // 500 that the button's name counts below.
    const { chatGroup } = await server.as<{ chatGroup: { id: string } }>(me.id, '/chat_group/add', {
      memberIds: friendIds.slice(1 - groupSize),
    })
    await server.as(me.id, '/chat_group/set_name', { chatGroupId: chatGroup.id, name: '大群' })
    await server.delivered(me.id)
    await page.reload()
    await openConversation(page, '大群')
    await button(page, '聊天设置').tap()
    const members = await timeOpening(
      `查看全部${groupSize}位成员`,
      '/chatGroupMembers',
      'button[class*=tile]',
    )

    return [
      { figure: 'creating a group among 2,000 friends, tap to rows', value: picker, goal: 'at most 200 ms' },
      {
        figure: `the members of a group of ${groupSize}, tap to tiles`,
        value: members,
        goal: 'at most 200 ms',
      },
    ]
  })
}
