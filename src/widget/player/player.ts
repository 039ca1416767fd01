import { keepScreenOn } from '../../channel/screen'
import type { Cancel } from '../../eventbus/event_bus'
import { type FetchedFile, fetchInTurn } from '../../manager/files/source_url'
import { PrefsPlayerSetting } from '../../manager/settings/prefs_player_setting'
import { mayBeginSound, whenSilenced } from '../../manager/sound/silence'
import { TtsManager } from '../../manager/sound/tts_manager'
import type { AnyPageState } from '../../navigation/page_state'
import { deadline } from '../../utils/deadline'
import { ahead } from '../../utils/lanes'
import { Watchers } from '../../utils/watchers'
import type { Place, PlayGroup, PlayItem } from './play_items'
import { patience, playVoice, readingTime, runTimer, speakText, type VoiceEnd, wait } from './playback'
import { StripState } from './strip_state'

/** In milliseconds: the wait between two items, to which starting a sound adds as much, and that between two groups. */
const itemPause = 100
export const groupPause = 300
/** In milliseconds, as in the styles: a player's screen slides in before it begins, and away before it goes. */
export const slideTime = 250

/** How long a talk may pause, in milliseconds, before whoever listens has to look after the phone's screen himself. */
const longestSilence = 300_000

/** Onwards or back. */
export type Direction = 1 | -1

/** Where a player's groups come from. One that only has a single, growing group needs none of this. */
export interface PlaySource<Group> {
  /** The group beside this one, as far as it's loaded. */
  neighbour?(group: Group, step: Direction): Group | undefined
  /** Awaited before each move, though not for ever. */
  load?(group: Group, step: Direction): Promise<unknown>
  /** The group is on screen now, playing or not. */
  didEnter?(group: Group): void
}

/** How a player differs from that of a conversation. */
export interface PlayRules {
  opensPaused?: boolean
  /** In place of waiting for more. */
  pausesAtEnd?: boolean
  /** Pauses at a voice that can't be fetched, in place of skipping it. */
  staysAtMissingVoice?: boolean
  /** What arrives after the end becomes current even while it's paused. */
  movesWhilePaused?: boolean
  /** Whether more is about to come after the end: the screen then stays lit for a while. */
  awaitsMore?: () => boolean
  /** Texts and muted voices go on at the place heard, in place of that of the last start or drag. */
  resumesWhereHeard?: boolean
}

/**
 * Plays items hands-free, one after the other. It does one thing at a time, and whatever it begins ends what it did
 * or waited for before: so nothing sounds twice, or after a stop. Views only draw what it holds.
 */
export class Player<Group extends PlayGroup = PlayGroup> {
  group: Group | undefined
  /** Of the current item. */
  index = 0
  progress = 0
  /** Of the group's pictures and videos. */
  strip: StripState | undefined
  /** The user's two switches. */
  isPlaying: boolean
  isVolumeOff = PrefsPlayerSetting.volumeOffWhenPlay
  isDragged = false
  /** Its screen is sliding away. */
  isClosing = false
  /** The last item has ended, and nothing follows so far. */
  isAtEnd = false
  /** Counts the groups entered, and tells from which side the last one came. */
  visit: { number: number; step?: Direction } = { number: 0 }

  /** Where a text or a muted voice would start. */
  #mark = 0
  /** A move to another group is under way: after the last item, or because the user skips. */
  #moving: 'onwards' | 'skip' | undefined
  #task = new AbortController()
  /** The voice that was fetched ahead of its turn. */
  #fetched: { value: string; file: FetchedFile } | undefined
  #indexes = new Map<string, number>()
  #isScreenKeptOn = false
  /** At the end, for as long as the silence may be a mere pause. */
  #isListening = false
  readonly #watchers = new Watchers()

  /** It lives as long as `screen`, which is drawn again when a switch or the group changes. */
  constructor(
    private readonly screen: AnyPageState,
    private readonly source: PlaySource<Group> = {},
    private readonly rules: PlayRules = {},
  ) {
    this.isPlaying = !rules.opensPaused
    if (!this.isVolumeOff) TtsManager.prepare()
    screen.endWith(whenSilenced(() => this.pause()))
    screen.endWith(() => {
      this.#task.abort()
      this.#keepScreenOn()
    })
  }

  get items(): PlayItem[] {
    return this.group?.items ?? []
  }

  get item(): PlayItem | undefined {
    return this.items[this.index]
  }

  /** The current item has been played to its end, or dragged there. */
  get hasEnded(): boolean {
    return this.#mark >= 1
  }

  /** Items before the current one are played, those after it aren't. */
  progressOf({ key }: PlayItem): number {
    const index = this.#indexes.get(key) ?? Infinity
    return index === this.index ? this.progress : Number(index < this.index)
  }

  isRunning({ key }: PlayItem): boolean {
    return key === this.item?.key && this.isPlaying && !this.isDragged && !this.#moving && !this.hasEnded
  }

  /** Calls back at every change, many times a second. */
  watch(changed: () => void): Cancel {
    return this.#watchers.add(changed)
  }

  /** Shows a group and starts at its beginning. */
  enter(group: Group, step?: Direction) {
    if (!this.screen.mounted || this.isClosing) return
    this.#stop()
    this.strip = undefined
    this.isDragged = false
    this.visit = { number: this.visit.number + 1, step }
    this.#hold(group)
    this.#place(0, 0)
    this.screen.redraw()
    this.source.didEnter?.(group)
    this.#start()
  }

  /** The group on screen has gained or lost items. The current one plays on, or gives way to that in its place. */
  update(group: Group) {
    const current = this.item
    this.#hold(group)
    const index = current && this.#indexes.get(current.key)
    if (index === undefined) {
      const last = group.items.length - 1
      if (this.index > last && last >= 0) this.#place(last, 1)
      else this.#place(Math.min(this.index, Math.max(0, last)), 0)
      this.#start()
    } else {
      this.index = index
      this.wake()
    }
    this.#redraw()
  }

  /** Something may have arrived after the end, or nothing more will. */
  wake() {
    this.#keepScreenOn()
    if (!this.isAtEnd || !(this.isPlaying || this.rules.movesWhilePaused)) return
    if (this.index + 1 < this.items.length || this.hasNeighbour(1)) void this.#advance(this.#stop())
  }

  hasNeighbour(step: Direction): boolean {
    return this.#neighbour(step) !== undefined
  }

  togglePlay() {
    if (this.isPlaying) return this.pause()
    this.isPlaying = true
    if (this.isAtEnd && this.rules.pausesAtEnd && this.index + 1 >= this.items.length) {
      this.#place(this.index, 0)
      this.strip?.rewind()
    }
    // A move that is under way starts what it comes to.
    if (!this.#moving) this.#start()
    this.#redraw()
  }

  /** Keeps the place. */
  pause() {
    this.isPlaying = false
    const { isAtEnd } = this
    this.#stop()
    this.isAtEnd = isAtEnd
    this.#redraw()
  }

  /** Falls silent, and leaves its screen once that has slid away. */
  close() {
    if (this.isClosing) return
    this.isClosing = true
    this.pause()
    this.screen.endWith(deadline(slideTime, () => this.screen.pop()).cancel)
  }

  /** What sounds now may finish, but nothing more begins. */
  pauseAfterItem() {
    if (this.isVolumeOff) return this.pause()
    this.isPlaying = false
    this.#redraw()
  }

  toggleVolume() {
    this.isVolumeOff = !this.isVolumeOff
    // What was left to finish would go on sounding.
    if (!this.isPlaying && !this.#moving) return this.pause()
    if (!this.#moving) this.#start()
    this.#redraw()
  }

  /** To the next or the previous group; a second tap before it has come does nothing. */
  skip(step: Direction) {
    if (this.#moving === 'skip' || !this.group) return
    this.isDragged = false
    void this.#move(step, this.#stop(), true)
  }

  /** The user's finger has brought this place under the play head. Nothing plays until `drop`. */
  drag({ index, progress }: Place) {
    // A list that was flung before the skip is still rolling.
    if (this.#moving === 'skip') return
    this.#stop()
    this.isDragged = true
    this.#place(index, progress)
  }

  /** The same for a place among the pictures and videos. */
  dragStrip(place: Place) {
    this.drag({ index: this.items.findIndex(({ type }) => type === 'media'), progress: 0 })
    if (this.isDragged) this.strip?.seek(place)
  }

  drop() {
    if (!this.isDragged) return
    this.isDragged = false
    this.#start()
    this.#notify()
  }

  readonly #notify = () => {
    this.#keepScreenOn()
    this.#watchers.tell()
  }

  /** A screen that goes dark hides the app, and that ends all sound. */
  #keepScreenOn() {
    const isOver = this.isAtEnd && !(this.#isListening && this.rules.awaitsMore?.())
    const isOn = this.isPlaying && this.item !== undefined && !isOver && this.screen.mounted
    if (isOn === this.#isScreenKeptOn) return
    this.#isScreenKeptOn = isOn
    // A phone that can't do it plays all the same.
    keepScreenOn(isOn).catch(() => {})
  }

  #redraw() {
    this.screen.redraw()
    this.#notify()
  }

  #neighbour(step: Direction) {
    return this.group && this.source.neighbour?.(this.group, step)
  }

  #hold(group: Group) {
    this.group = group
    this.#indexes = new Map(group.items.map(({ key }, index) => [key, index]))
    const medias = group.items.find(item => item.type === 'media')?.medias
    if (medias) this.strip?.update(medias)
    this.strip = medias && (this.strip ?? new StripState(medias, this.#notify))
  }

  #place(index: number, progress: number) {
    this.index = index
    this.progress = this.#mark = progress
    this.#notify()
  }

  /** Ends what runs or is waited for. The signal is that of whatever comes next. */
  #stop(): AbortSignal {
    this.#task.abort()
    this.#moving = undefined
    this.isAtEnd = false
    // After its screen, a player begins nothing.
    if (this.screen.mounted) this.#task = new AbortController()
    return this.#task.signal
  }

  #start() {
    void this.#playItem(this.#stop())
  }

  async #playItem(signal: AbortSignal) {
    const { item } = this
    if (!item || !this.isPlaying || this.isDragged || signal.aborted) return
    // The user may have left the app while this was on its way.
    if (!mayBeginSound()) return this.pause()
    if (item.type !== 'media') this.strip?.rewind()
    const running = this.#run(item, signal)
    this.#fetchAhead()
    const end = await running
    if (signal.aborted) return
    if (end === 'cut off' || (end === 'missing' && this.rules.staysAtMissingVoice)) return this.pause()
    this.#place(this.index, 1)
    await this.#advance(signal)
  }

  async #run(item: PlayItem, signal: AbortSignal): Promise<VoiceEnd> {
    const { isVolumeOff } = this
    const isFromHeard = this.rules.resumesWhereHeard || (item.type === 'voice' && !isVolumeOff)
    const from = item.type === 'media' ? 0 : isFromHeard ? this.progress : this.#mark
    this.#place(this.index, from)
    if (from >= 1) return 'played'
    const report = (progress: number) => {
      this.progress = progress
      if (isVolumeOff) this.#mark = progress
      this.#notify()
    }
    const playback = { from, report, signal }
    if (item.type === 'media') await this.strip?.play(isVolumeOff, signal)
    else if (isVolumeOff)
      await runTimer(item.type === 'voice' ? item.audio.duration / 1000 : readingTime(item.text), playback)
    else if (item.type === 'text') await speakText(item.text, playback)
    else return playVoice(item, this.#takeFetched(item.audio.audioPath), playback)
    return 'played'
  }

  async #advance(signal: AbortSignal) {
    const next = this.items[this.index + 1]
    if (!next) return this.#move(1, signal)
    this.#place(this.index + 1, 0)
    await wait(itemPause + (next.leadIn ?? 0), signal)
    await this.#playItem(signal)
  }

  async #move(step: Direction, signal: AbortSignal, isSkip = false): Promise<void> {
    this.#moving = isSkip ? 'skip' : 'onwards'
    this.#notify()
    // What is loaded already can be played even if no more can be loaded, or not in time.
    const load = Promise.race([this.source.load?.(this.group!, step), wait(patience, signal)])
    await Promise.allSettled([load, wait(groupPause, signal)])
    if (signal.aborted) return
    this.#moving = undefined
    // The group may have grown meanwhile.
    if (!isSkip && this.index + 1 < this.items.length) return this.#advance(signal)
    const neighbour = this.#neighbour(step)
    if (neighbour) return this.enter(neighbour, step)
    if (isSkip && !(this.hasEnded && this.index + 1 >= this.items.length)) return this.#start()
    this.#place(Math.max(0, this.items.length - 1), 1)
    this.isAtEnd = this.#isListening = true
    if (this.rules.pausesAtEnd) this.isPlaying = false
    this.#redraw()
    await wait(longestSilence, signal)
    if (signal.aborted) return
    this.#isListening = false
    this.#keepScreenOn()
  }

  /** Even looking for a file takes time that would be heard. */
  #takeFetched(value: string): FetchedFile | undefined {
    const fetched = this.#fetched
    this.#fetched = undefined
    return fetched?.value === value && fetched.file.code === 0 ? fetched.file : undefined
  }

  /** The next text, and the next voice or picture, are made ready while this item plays. */
  #fetchAhead() {
    const following = [...this.items.slice(this.index + 1), ...(this.#neighbour(1)?.items ?? [])]
    if (following[0]?.type === 'text' && !this.isVolumeOff) TtsManager.prepare(following[0].text)
    const next = following.find(({ type }) => type === 'media' || (type === 'voice' && !this.isVolumeOff))
    if (next?.type === 'voice') {
      const value = next.audio.audioPath
      void fetchInTurn(value, ahead).then(file => (this.#fetched = { value, file }))
    }
    const first = next?.type === 'media' ? next.medias[0] : undefined
    if (first?.image && !first.isExpired) void fetchInTurn(first.image.largePath, ahead)
  }
}
