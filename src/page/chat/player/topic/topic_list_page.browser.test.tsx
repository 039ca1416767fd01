import { render } from 'preact'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { SessionType } from '../../../../model/enum/enums'
import { Session } from '../../../../model/session'
import { SimpleUser } from '../../../../model/user'
import { appNavigator } from '../../../../navigation/navigator'
import { HttpApi } from '../../../../net/http_api'
import { startBrowserApp } from '../../../../testing/browser_app'
import { NavigatorView } from '../../../../widget/shell/navigator_view'
import '../../../../widget/styles.css'
import { routes } from '../../../routes'

// No screen leads to the history, so it's opened by its route.
test('the history of topics is empty at first, then pages, tells of each and opens one', async () => {
  const server = await startBrowserApp('topics@example.com')
  await page.viewport(360, 780)
  document.body.innerHTML = '<div id="app"></div>'
  appNavigator.install(routes, '/login')
  render(<NavigatorView navigator={appNavigator} />, document.getElementById('app')!)
  const { id } = await server.person('陈晨')
  const session = Session.fromFriend(SimpleUser.of({ id }))
  const cards = page.getByRole('button', { name: /话题模式/ })

  void appNavigator.push('/topicList', { session })
  await expect.element(page.getByText('会出现在这里')).toBeVisible()

  const conversation = { sessionId: id, sessionType: SessionType.User }
  for (let count = 0; count < 11; count++) {
    await HttpApi.startSessionTopic(conversation)
    await HttpApi.stopSessionTopic(conversation)
  }
  await HttpApi.startSessionTopic(conversation)
  void appNavigator.pushAlone('/topicList', { session })
  await expect.poll(() => cards.length).toBe(10)
  expect(cards.first().element().textContent).toMatch(/进行中开启时间(?!.*(关闭用户|可见范围))/)
  expect(cards.last().element().textContent).toMatch(/已结束.*开启时长00:00:\d\d关闭用户/)
  cards.last().element().scrollIntoView()
  await expect.poll(() => cards.length).toBe(12)
  await cards.last().click()
  await expect.element(page.getByRole('heading', { name: /话题模式\s*已结束/ })).toBeVisible()
})
