// What a user hears, and reads in passing: noted inside the app, since it is over before a test can look.
import type { Page } from 'playwright-core'

/** A voice, spoken text or video that has begun to play. Times are in seconds. */
export interface Sound {
  kind: 'audio' | 'video'
  /** Tells sounds apart, since files play from addresses that say nothing. */
  duration: number
  startedAt: number
  isMuted: boolean
  state: 'playing' | 'stopped' | 'ended'
}

declare global {
  var said: string[]
  var sounds: Sound[]
}

/** Runs in the app, before it starts. */
export function noteSoundsAndMessages() {
  globalThis.said = []
  const note = () => {
    for (const { textContent } of document.querySelectorAll('[role=status]'))
      if (textContent) said.push(textContent)
  }
  new MutationObserver(note).observe(document, { childList: true, subtree: true })

  globalThis.sounds = []
  const playing = new WeakMap<HTMLMediaElement, Sound>()
  function onPlaying(this: HTMLMediaElement) {
    // It also plays again after a jump, or a wait for data.
    if (playing.has(this)) return
    const kind = this instanceof HTMLVideoElement ? 'video' : 'audio'
    const isMuted = this.muted || this.volume === 0
    const sound: Sound = {
      kind,
      duration: this.duration,
      startedAt: this.currentTime,
      isMuted,
      state: 'playing',
    }
    playing.set(this, sound)
    sounds.push(sound)
  }
  function onSilent(this: HTMLMediaElement) {
    const sound = playing.get(this)
    if (sound) sound.state = this.ended ? 'ended' : 'stopped'
    playing.delete(this)
  }
  // Most players are not in the document, so their events reach nobody else.
  // oxlint-disable-next-line typescript/unbound-method -- called with its element below
  const { play } = HTMLMediaElement.prototype
  HTMLMediaElement.prototype.play = function () {
    this.addEventListener('playing', onPlaying)
    for (const type of ['pause', 'emptied']) this.addEventListener(type, onSilent)
    return play.call(this)
  }
}

/** All that has played since the app was started, in order. */
export const soundsPlayed = (page: Page) => page.evaluate(() => sounds)

export const soundStates = async (page: Page) => (await soundsPlayed(page)).map(({ state }) => state)

/** Waits for something that the app says, and forgets it with all that came before. */
export const says = (page: Page, text: string) =>
  page.waitForFunction(wanted => {
    const index = said.findIndex(message => message.includes(wanted))
    return index >= 0 && said.splice(0, index + 1)
  }, text)
