import { vi } from 'vitest'
import { installPhone } from '../channel/phone'
import { eventBus } from '../eventbus/event_bus'
import { MemoryPhone } from '../host/memory/memory_phone'
import { PrefsPlayerSetting } from '../manager/settings/prefs_player_setting'
import { Audio } from '../model/audio'
import { useOwnClock } from './clock'

class Mark {}

/** Waits for the bus, and for what its hearers fire in turn. */
async function settle() {
  for (let round = 0; round < 3; round++) {
    await new Promise<void>(resolve => {
      const cancel = eventBus.on(Mark, () => {
        cancel()
        setImmediate(resolve)
      })
      eventBus.fire(new Mark())
    })
  }
}

/** For tests: lets so many milliseconds pass on their own clock. */
export async function pass(milliseconds: number) {
  await settle()
  for (let rest = milliseconds; rest > 0; rest -= 50) {
    vi.advanceTimersByTime(Math.min(50, rest))
    await settle()
  }
}

let shared: ListeningPhone | undefined

/** For tests: a phone that notes what it's asked to say and play, and ends it only when told to. */
export class ListeningPhone extends MemoryPhone {
  /** Texts as they are, voices by their names. */
  heard: string[] = []
  /** The texts and voices that fail. */
  refused: string[] = []
  /** A voice, or the number of an utterance. */
  #sounding: 'voice' | number | undefined

  /** The managers listen to one phone for good, so all tests of a file have the same. Time stands still from now on. */
  static async start(): Promise<ListeningPhone> {
    const phone = (shared ??= new ListeningPhone())
    installPhone(phone)
    phone.heard = []
    phone.refused = []
    await PrefsPlayerSetting.syncTtsSetting()
    useOwnClock()
    return phone
  }

  private constructor() {
    super()
    this.methods.set('speech voices', () => [])
    for (const channel of ['speech', 'audio player'])
      this.methods.set(`${channel} stop`, () => void (this.#sounding = undefined))
    this.methods.set('speech speak', args => {
      const { utterance, text } = args as { utterance: number; text: string }
      this.#begin(text, utterance)
    })
    this.methods.set('audio player play', args => {
      const { source, position } = args as { source: string; position: number }
      this.#begin(
        source.split('/').at(-1) + (position ? ` from ${Math.round(position / 1e6)} s` : ''),
        'voice',
      )
    })
  }

  get isSounding() {
    return this.#sounding !== undefined
  }

  /** Of ten seconds, on this phone. */
  voice(name: string): Audio {
    const audioPath = `/support/${name}`
    this.files.contents.set(audioPath, new Blob([name]))
    return Audio.of({ audioPath, duration: 10_000_000 })
  }

  /** The character being spoken, or the microsecond being played. */
  reach = (place: number) => this.#tell({ position: place }, { start: place, end: place + 1 })

  end = () => this.#tell({ isCompleted: true }, { isCompleted: true })

  /** Ends each sound, until there is no more. */
  async playToEnd() {
    await pass(400)
    while (this.#sounding !== undefined) {
      await this.end()
      await pass(400)
    }
  }

  #begin(sound: string, sounding: 'voice' | number) {
    if (this.refused.includes(sound)) throw new Error(`${sound} can't be played`)
    this.heard.push(this.#sounding === undefined ? sound : `${sound}, over another sound`)
    this.#sounding = sounding
  }

  async #tell(ofVoice: object, ofText: object) {
    await settle()
    if (this.#sounding === 'voice') this.emit('audio player/event', ofVoice)
    else this.emit('speech/event', { utterance: this.#sounding, ...ofText })
    await settle()
  }
}
