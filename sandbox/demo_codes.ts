// Somebody who tries the app alone has nothing to scan, so the sandbox shows some codes on a page.
import { encodeQR } from 'qr'
import { ObjectType } from '../src/model/enum/enums'
import { history, openRoute, Page } from './api'
import { groups } from './chat_groups'
import { addressOf, codes } from './codes'
import { demoIdOf } from './demo_cast'
import { posts } from './posts'
import { speakers } from './speakers'
import type { World } from './world'

interface Exhibit {
  caption: string
  objectType: ObjectType
  find: (world: World) => { id: string } | undefined
}

/** By the id of the code. */
const exhibits: Record<string, Exhibit> = {
  user: { caption: '用户：孙悦', objectType: ObjectType.User, find: () => ({ id: demoIdOf('孙悦') }) },
  group: {
    caption: '群聊：骑行队',
    objectType: ObjectType.ChatGroup,
    find: world => [...groups(world).values()].find(({ name }) => name === '骑行队'),
  },
  post: {
    caption: '动态：周末去划船吗？',
    objectType: ObjectType.Media,
    find: world => [...posts(world).values()].find(({ content }) => content === '周末去划船吗？'),
  },
  voice: {
    caption: 'AI声音：小溪',
    objectType: ObjectType.AISpeaker,
    find: world => [...speakers(world).values()].find(({ name }) => name === '小溪'),
  },
}

history(({ world }) => {
  // A group's code is good while its owner is a member.
  const ownerId = demoIdOf('王大鹏')
  for (const [codeId, { objectType, find }] of Object.entries(exhibits))
    codes(world).set(codeId, { objectType, objectId: find(world)!.id, ownerId })
})

openRoute('/codes', ({ origin }) => {
  const figures = Object.entries(exhibits).map(([codeId, { caption }]) => {
    const code = encodeQR(addressOf(origin, codeId), 'svg', { border: 4 })
    return `<figure>${code}<figcaption>${caption}</figcaption></figure>`
  })
  return new Page(`<!doctype html>
<html lang="zh-CN">
<meta name="viewport" content="width=device-width">
<title>zelmar二维码</title>
<style>
  html { color-scheme: only light }
  body { display: flex; flex-wrap: wrap; justify-content: center; gap: 40px 160px; font: 18px sans-serif; text-align: center }
  figure { width: 280px; margin: 20px }
</style>
${figures.join('\n')}`)
})
