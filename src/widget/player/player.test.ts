import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { OSSPlugin } from '../../channel/oss_plugin'
import { eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent, AudioPlayEndEvent, TtsEndEvent } from '../../eventbus/events'
import { fetchInTurn } from '../../manager/files/source_url'
import { AudioPlayerManager } from '../../manager/sound/audio_player_manager'
import { silence } from '../../manager/sound/silence'
import { Audio } from '../../model/audio'
import { Video } from '../../model/video'
import { PageState } from '../../navigation/page_state'
import { Network } from '../../net/network'
import { hearMessages } from '../../testing/messages'
import { ListeningPhone, pass } from '../../testing/listening_phone'
import { Urgency } from '../../utils/lanes'
import { type PlayGroup, type PlayItem, placeAt, type StripMedia } from './play_items'
import { Player, type PlayRules } from './player'

class Screen extends PageState {}

let phone: ListeningPhone
let screen: Screen
let groups: PlayGroup[]

beforeEach(async () => {
  phone = await ListeningPhone.start()
  screen = new Screen().start()
})
afterEach(() => {
  screen.end()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const text = (words: string): PlayItem => ({ key: words, type: 'text', text: words })
const voice = (name: string): PlayItem => ({ key: name, type: 'voice', audio: phone.voice(name) })
const strip = (...medias: StripMedia[]): PlayItem => ({ key: 'strip', type: 'media', medias })
const picture = (key: string): StripMedia => ({ key, image: { largePath: '', thumbnailPath: '' } })

async function open(items: PlayItem[][], rules?: PlayRules) {
  groups = items.map(one => ({ items: one }))
  const player = new Player(
    screen,
    { neighbour: (group, step) => groups[groups.indexOf(group) + step] },
    rules,
  )
  player.enter(groups[0]!)
  await pass(0)
  return player
}

test('items play once each, group after group, and what arrives after the end follows', async () => {
  const player = await open([[text('一'), voice('a')], [text('二')]])
  await phone.playToEnd()
  expect(phone.heard).toEqual(['一', 'a', '二'])
  expect(player).toMatchObject({ isAtEnd: true, isPlaying: true })

  for (const act of ['togglePlay', 'togglePlay', 'toggleVolume', 'toggleVolume', 'wake'] as const)
    player[act]()
  groups.push({ items: [text('三')] })
  player.wake()
  await phone.playToEnd()
  expect(phone.heard).toEqual(['一', 'a', '二', '三'])
})

test('a skip back is obeyed in the silence after a group, and a double tap skips once', async () => {
  const player = await open([[text('一')], [text('二')], [text('三')]])
  player.skip(1)
  player.skip(1)
  await pass(300)
  await phone.end()
  player.skip(-1)
  await pass(1000)
  expect(phone.heard).toEqual(['一', '二', '一'])
})

test.each([1, -1] as const)('a skip by %i that leads nowhere goes on in its place', async step => {
  const player = await open([[text('一'), voice('a'), text('二')]])
  await phone.end()
  await pass(200)
  await phone.reach(4_000_000)
  player.skip(step)
  await pass(500)
  expect([player.index, phone.heard]).toEqual([1, ['一', 'a', 'a from 4 s']])
})

test('a skip while paused is kept when play is tapped right after it', async () => {
  const player = await open([[text('一')], [text('二')]], { opensPaused: true })
  player.skip(1)
  player.togglePlay()
  await pass(1000)
  expect(phone.heard).toEqual(['二'])
})

test('a skip is obeyed while the list is still rolling from a fling', async () => {
  const player = await open([[text('一'), text('二')], [text('三')]])
  player.drag({ index: 0, progress: 0.5 })
  player.skip(1)
  player.drag({ index: 1, progress: 0 })
  player.drop()
  await pass(1000)
  expect(phone.heard).toEqual(['一', '三'])
})

test('closed twice, it begins nothing more and leaves its screen once, after the slide', async () => {
  const player = await open([[text('一')], [text('二')]])
  const pop = vi.spyOn(screen, 'pop')
  player.close()
  player.close()
  player.enter(groups[1]!)
  expect([player.group, pop.mock.calls.length]).toEqual([groups[0], 0])
  await pass(1000)
  expect([phone.heard, pop.mock.calls.length]).toEqual([['一'], 1])
})

test('the phone’s screen is kept on while it plays, not while it is paused, covered or at its end', async () => {
  let isKeptOn = false
  phone.methods.set('screen keepOn', args => void ({ isOn: isKeptOn } = args as { isOn: boolean }))
  const player = await open([[text('一')]])
  const after = (act: () => void) => (act(), isKeptOn)
  expect(isKeptOn).toBe(true)
  expect([() => player.pause(), () => player.togglePlay(), silence].map(after)).toEqual([false, true, false])
  player.togglePlay()
  await phone.playToEnd()
  expect([player.isPlaying, isKeptOn]).toEqual([true, false])
  groups.push({ items: [text('二')] })
  expect([() => player.wake(), () => screen.end()].map(after)).toEqual([true, false])
})

test('a player that opens when the user has left the app waits for him', async () => {
  vi.stubGlobal('document', { hidden: true })
  const player = await open([[text('一')]])
  vi.unstubAllGlobals()
  expect([phone.heard, player.isPlaying]).toEqual([[], false])
  player.togglePlay()
  await pass(0)
  expect(phone.heard).toEqual(['一'])
})

test('only the end of the current item counts', async () => {
  const player = await open([[voice('a'), text('一'), text('二')]])
  eventBus.fire(new AudioPlayEndEvent('tried in the settings'))
  eventBus.fire(new TtsEndEvent('a'))
  await pass(1000)
  expect(player.index).toBe(0)
})

const stops: [string, (player: Player) => void][] = [
  ['a pause', player => player.pause()],
  ['a drag', player => player.drag({ index: 0, progress: 0 })],
  ['closing', () => screen.end()],
  ['a locked screen', () => eventBus.fire(new AppLifecycleStateChangeEvent('inactive'))],
]
test.each(stops)('nothing sounds after %s, between items or between groups', async (_, stop) => {
  for (const items of [[[text('一'), text('二')]], [[text('一')], [text('二')]]]) {
    screen = new Screen().start()
    phone.heard.length = 0
    const player = await open(items)
    await phone.end()
    stop(player)
    await pass(5000)
    expect(phone.heard).toEqual(['一'])
    screen.end()
  }
})

test.each([
  [{}, '零一二三四五六七八九'],
  [{ resumesWhereHeard: true }, '五六七八九'],
])('with the rules %o a paused text goes on as %s, and a voice where it stopped', async (rules, again) => {
  const player = await open([[text('零一二三四五六七八九'), voice('a')]], rules)
  await phone.reach(4)
  player.togglePlay()
  player.togglePlay()
  await phone.end()
  await pass(200)
  await phone.reach(4_000_000)
  player.togglePlay()
  player.togglePlay()
  await pass(0)
  expect(phone.heard.slice(1)).toEqual([again, 'a', 'a from 4 s'])
})

test('a drag into a voice plays it from there, also after another has ended', async () => {
  const player = await open([[voice('a'), voice('b')]])
  await phone.end()
  player.drag({ index: 1, progress: 0.5 })
  player.drop()
  await pass(1000)
  expect(phone.heard).toEqual(['a', 'b from 5 s'])
})

test('muted, a text takes 200 ms a character and a voice its length; the sound comes back at the place reached', async () => {
  const player = await open([[text('零一二三四五六七八九'), voice('a'), text('完')]], { opensPaused: true })
  player.toggleVolume()
  player.togglePlay()
  await pass(1950)
  expect(player.index).toBe(0)
  await pass(50 + 200 + 3000)
  expect(phone.heard).toEqual([])
  player.toggleVolume()
  await pass(0)
  expect(phone.heard).toEqual(['a from 3 s'])
})

test('nothing that fails holds the player up', async () => {
  const said = hearMessages()
  const missing: PlayItem = { key: 'gone', type: 'voice', audio: Audio.of({ audioPath: '/support/gone' }) }
  const video = Video.of({ videoPath: '/support/none.mp4', duration: 60_000_000 })
  phone.refused.push('broken', '不说')
  const medias = strip(picture('empty'), { key: 'expired', video, isExpired: true }, { key: 'silent', video })
  await open([
    [missing, voice('broken'), voice('mute'), text(''), text('不说'), text('没完'), medias, text('完')],
  ])
  await pass(70_000)
  expect(phone.heard).toEqual(['mute', '没完', '完'])
  expect(said).toEqual(['语音已删除'])
})

test('a video that was paused until its address had expired goes on where it stood', async () => {
  phone.methods.set('quorbel/oss signUrl', () => 'https://storage/video')
  vi.spyOn(OSSPlugin, 'isGrantOld').mockReturnValue(false)
  const yes = () => true
  const methods = { play: yes, pause: yes, seekTo: yes, volumeOff: yes }
  const load = async () => ({ show: () => ({ methods, remove() {} }) })
  phone.views.types['quorbel/native_player'] = { events: 'quorbel/player_view_event_', load }
  const video = Video.of({ videoPath: 'd/video.mp4', duration: 60_000_000 })
  const player = await open([[strip({ key: 'video', video })]])
  const first = player.strip!.video!
  const remove = first.show(undefined as never)
  await pass(0)
  player.pause()
  player.strip!.progress = 0.5
  for (const [minutes, isFirst] of [
    [20, true],
    [20, false],
  ] as const) {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    player.togglePlay()
    await pass(0)
    expect(player.strip!.video === first).toBe(isFirst)
    player.pause()
  }
  expect(player.strip!.video!.params.position).toBe(30_000)
  remove()
})

test('a video that fails while paused says so and is tried anew; failing again, its tip stays for 3 s', async () => {
  const video = Video.of({ videoPath: '/support/none.mp4', duration: 60_000_000 })
  const player = await open([[strip({ key: 'video', video }), text('完')]])
  const fail = () => player.strip!.video!.controller.onPlayError!()
  player.pause()
  player.dragStrip({ index: 0, progress: 0.9 })
  player.drop()
  fail()
  expect(player.strip).toMatchObject({ error: { msg: '视频播放出错' }, video: undefined })
  player.togglePlay()
  await pass(0)
  fail()
  await pass(2900)
  expect(phone.heard).toEqual([])
  await pass(300)
  expect(phone.heard).toEqual(['完'])
})

test('a voice that another sound cuts off is gone on with, not passed', async () => {
  const player = await open([[voice('a'), voice('b')]])
  await phone.reach(3_000_000)
  AudioPlayerManager.stop()
  AudioPlayerManager.play('phrase', phone.voice('phrase').audioPath)
  await pass(20_000)
  expect(player.isPlaying).toBe(false)
  AudioPlayerManager.stop()
  player.togglePlay()
  await pass(0)
  expect(phone.heard).toEqual(['a', 'phrase', 'a from 3 s'])
})

test('a voice whose download stands still is passed', async () => {
  const said = hearMessages()
  vi.spyOn(Network, 'download').mockReturnValue(new Promise(() => {}))
  const audio = Audio.of({ audioPath: 'https://example.com/slow' })
  await open([[{ key: 'slow', type: 'voice', audio }, text('完')]])
  await pass(14_000)
  expect(phone.heard).toEqual([])
  await pass(2000)
  expect(phone.heard).toEqual(['完'])
  expect(said).toHaveLength(1)
})

test('a voice is fetched at once while photos load, and the one after it only when nothing else is', async () => {
  const ends = new Map<string, () => void>()
  vi.spyOn(Network, 'download').mockImplementation(
    (url, path) =>
      new Promise(resolve =>
        ends.set(url.split('/').at(-1)!, () => {
          phone.files.contents.set(path, new Blob([url]))
          resolve({ code: 0, msg: '' })
        }),
      ),
  )
  const address = (name: string) => `https://line/${name}`
  const seen = { urgency: () => Urgency.Seen }
  for (const photo of ['photo', 'other photo']) void fetchInTurn(address(photo), seen)
  await pass(0)
  const voices = ['first', 'second'].map((key): PlayItem => {
    const audio = Audio.of({ audioPath: address(key), duration: 10_000_000 })
    return { key, type: 'voice', audio }
  })
  await open([voices])
  const begun = () => [...ends.keys()].slice(2)
  expect(begun()).toEqual(['first'])
  ends.get('first')!()
  await pass(100)
  expect(phone.heard).toEqual(['first'])
  for (const photo of ['photo', 'other photo']) {
    expect(begun()).toEqual(['first'])
    ends.get(photo)!()
    await pass(0)
  }
  expect(begun()).toEqual(['first', 'second'])
})

test('a load that never ends keeps no loaded group from being played', async () => {
  const [first, second] = [{ items: [text('一')] }, { items: [text('二')] }]
  const load = () => new Promise(() => {})
  const player = new Player(screen, { load, neighbour: group => (group === first ? second : undefined) })
  player.enter(first)
  await phone.playToEnd()
  await pass(16_000)
  expect(phone.heard).toEqual(['一', '二'])
})

test('a group that grows cuts nothing off, and goes on by itself once it has ended', async () => {
  const player = new Player(screen)
  player.enter({ items: [] })
  player.update({ items: [voice('a')] })
  player.update({ items: [voice('a'), voice('b')] })
  await pass(1000)
  expect(phone.heard).toEqual(['a'])
  await phone.playToEnd()
  player.update({ items: [voice('a'), voice('b'), voice('c')] })
  await pass(1000)
  expect(phone.heard).toEqual(['a', 'b', 'c'])
})

test('a player that pauses at the end plays its last item again, also after a skip that led nowhere', async () => {
  const player = await open([[text('一'), text('二')]], { pausesAtEnd: true })
  await phone.playToEnd()
  expect(player.isPlaying).toBe(false)
  player.skip(1)
  await pass(1000)
  player.togglePlay()
  await pass(0)
  expect(phone.heard).toEqual(['一', '二', '二'])
})

test('a picture keeps the rest of its time over a pause, and the strip can be dragged to another', async () => {
  const player = await open([[strip(picture('1'), picture('2'), picture('3')), text('完')]])
  await pass(1500)
  player.pause()
  await pass(5000)
  player.togglePlay()
  await pass(1550)
  expect(player.strip!.index).toBe(1)
  player.dragStrip({ index: 2, progress: 0.9 })
  player.drop()
  await pass(550)
  expect(phone.heard).toEqual(['完'])
  expect(player.strip!.index).toBe(0)
})

test.each([
  [-5, 0, 0],
  [15, 0, 0.5],
  [25, 0, 1],
  [99, 1, 1],
])('offset %d of a strip is part %d at %d', (offset, index, progress) => {
  const extents = [10, 30].map(start => ({ start, length: 10 }))
  expect(placeAt(extents, offset)).toEqual({ index, progress })
})
