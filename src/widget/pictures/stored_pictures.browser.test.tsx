import { render } from 'preact'
import { expect, test } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { PushConnectedEvent } from '../../eventbus/events'
import { startBrowserApp } from '../../testing/browser_app'
import { HttpApi } from '../../net/http_api'
import { pause } from '../../utils/pause'
import { CachedImage } from './cached_image'
import { forgetPicture } from './picture_files'

test('a stored picture is fetched once; expired and missing ones leave their place empty', async () => {
  const server = await startBrowserApp('pictures@example.com')
  const reply = await HttpApi.getFriends()
  if (reply.code !== 0) throw new Error(reply.msg)
  const [stored, expired, missing] = reply.friends.map(({ avatarThumbnail }) => avatarThumbnail)
  await server.reply({ path: expired!, httpStatus: 403 })
  await server.reply({ path: missing!, httpStatus: 404 })
  const show = () =>
    render(
      [stored!, expired!, missing!].map(url => <CachedImage key={url} url={url} width={50} height={50} />),
      document.body,
    )
  const seen = () =>
    [...document.body.children].map(({ firstElementChild: image }) =>
      Boolean((image as HTMLImageElement | null)?.naturalWidth),
    )
  const asked = async (key: string) => (await server.log('get', `/${key}`)).length

  show()
  await expect.poll(async () => [await asked(expired!), await asked(missing!)]).toEqual([1, 1])
  await expect.poll(seen).toEqual([true, false, false])
  // A new connection brings nothing that the storage doesn't have.
  eventBus.fire(new PushConnectedEvent())
  await pause(200)
  expect([await asked(expired!), await asked(missing!)]).toEqual([1, 1])

  // As after a restart: only the files are left.
  render(null, document.body)
  forgetPicture(stored!)
  show()
  await expect.poll(seen).toEqual([true, true, true])
  expect(await asked(stored!)).toBe(1)
})
