import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { eventBus } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent } from '../../eventbus/events'
import { PageType } from '../../model/enum/app_state'
import { AppNavigator } from '../../navigation/navigator'
import { page, PageState } from '../../navigation/page_state'
import { routeKinds } from '../../navigation/route_kinds'
import { HomePageState } from '../../page/home/home_page_state'
import { homeTabs } from '../../page/home/home_tabs'
import { ListeningPhone, pass } from '../../testing/listening_phone'
import { TtsChatControlState } from '../../widget/chat/tts_chat_control'
import { Player } from '../../widget/player/player'
import { VideoPlayback } from '../../widget/video/video_playback'
import { AudioPlayerManager } from './audio_player_manager'
import { signOut } from '../account/sign_in'
import { silence, silenceForRecording } from './silence'
import { TtsManager } from './tts_manager'

class Screen extends PageState {}
const Blank = page(Screen, () => null)

let phone: ListeningPhone
let screen: Screen

beforeEach(async () => {
  phone = await ListeningPhone.start()
  screen = new Screen().start()
})
afterEach(() => {
  screen.end()
  silence()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const playVoice = (name: string) => AudioPlayerManager.play(name, phone.voice(name).audioPath)

function navigatorWith(Shown = Blank) {
  const navigator = new AppNavigator()
  navigator.install({ '/about': { kind: routeKinds.dialog, load: async () => Shown } }, '/about')
  return navigator
}

function showTab(pageType: PageType) {
  const home = new HomePageState()
  phone.methods.set('notifications cancelAll', () => {})
  // The test doesn't wait for the tab's code.
  vi.spyOn(homeTabs[pageType], 'load').mockReturnValue(new Promise(() => {}))
  home.end()
  home.scrollToPage(pageType)
}

test.each<[string, () => unknown, boolean]>([
  ['a screen opens', () => navigatorWith().push('/about'), false],
  ['the tab changes', () => showTab(PageType.WLog), false],
  ['the user signs out', signOut, false],
  ['the user leaves the app', () => eventBus.fire(new AppLifecycleStateChangeEvent('inactive')), false],
  ['a menu without a name opens', () => navigatorWith().show(Blank, undefined), true],
])('when %s', async (_, happen, goesOn) => {
  playVoice('voice')
  await pass(0)
  happen()
  await pass(0)
  expect(phone.isSounding).toBe(goesOn)
})

test('a spoken text, a video and a player end too, and the player begins nothing more', async () => {
  await TtsManager.startTextToSpeech('trial', '你好')
  const video = new VideoPlayback(screen, 'clip')
  silence()
  await pass(0)
  // The video's player was still being made.
  video.controller.created()
  expect([phone.isSounding, video.isPlaying]).toEqual([false, false])

  const player = new Player(screen)
  player.enter({ items: ['一', '二'].map(text => ({ key: text, type: 'text', text })) })
  await pass(0)
  silence()
  await pass(20_000)
  expect([phone.heard, phone.isSounding, player.isPlaying]).toEqual([['你好', '一'], false, false])
})

test('a text that was still being turned into a voice stays silent', async () => {
  const voice = phone.voice('text')
  vi.spyOn(TtsManager, 'startTextToAudio').mockResolvedValue(voice.audioPath)
  vi.spyOn(AudioPlayerManager, 'generateAudioData').mockResolvedValue(voice)
  const control = new TtsChatControlState().start({ id: 'text', text: '你好', atUsers: new Map() })
  const made = control.startTextToSpeech()
  silence()
  await made
  await pass(0)
  expect([control.audio, phone.heard]).toEqual([voice, []])
})

test.each([
  [
    'in the background',
    () => {
      vi.stubGlobal('document', { hidden: true })
      return () => void vi.unstubAllGlobals()
    },
  ],
  ['during a recording', silenceForRecording],
])('%s no voice begins, not even later', async (_, begin) => {
  const end = begin()
  playVoice('voice')
  await pass(0)
  end()
  await pass(0)
  expect([phone.heard, AudioPlayerManager.currentAudioId]).toEqual([[], ''])
  playVoice('voice')
  await pass(0)
  expect(phone.heard).toEqual(['voice'])
})

test('what a new screen begins at once is heard, and alone', async () => {
  class Greeting extends PageState {
    override initState() {
      void TtsManager.startTextToSpeech('greeting', '你好')
    }
  }
  playVoice('voice')
  await pass(0)
  void navigatorWith(page(Greeting, () => null)).push('/about')
  await pass(0)
  expect([phone.heard, phone.isSounding]).toEqual([['voice', '你好'], true])
})
