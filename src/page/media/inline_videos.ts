import type { Cancel } from '../../eventbus/event_bus'
import { AppLifecycleStateChangeEvent } from '../../eventbus/events'
import { VideoConfig } from '../../manager/sound/video_config'
import { appNavigator } from '../../navigation/navigator'
import type { AnyPageState } from '../../navigation/page_state'
import { isInFront } from '../../utils/lifecycle'

/** So much of a video has to be seen for it to start, and to go on. Between the two it stays as it is. */
const startingPart = 0.9
const stoppingPart = 0.6
/** In milliseconds: a list that has been still for so long has settled. */
const scrollPause = 120
/** In milliseconds: what lay above the screen, or the refresh's header, has slid away. */
export const settlingTime = 500

/**
 * Chooses which of a screen's videos plays by itself: the one in view, once nothing moves or loads. It measures
 * when it decides, since an observer would tell nothing of covered screens and little of the bars.
 */
export class InlineVideos {
  /** How much of each video can be seen, from 0 to 1. */
  readonly #visibleParts = new Map<string, () => number>()
  #holds = 0
  #notBefore = 0
  #timer: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly screen: AnyPageState) {
    // Menus have no name, so the screen itself isn't told when they close.
    screen.endWith(appNavigator.watch(() => this.check(settlingTime)))
    screen.listen(AppLifecycleStateChangeEvent, ({ state }) =>
      state === 'resumed' ? this.check() : this.pause(),
    )
    screen.endWith(() => {
      clearTimeout(this.#timer)
      this.pause()
    })
  }

  add(vid: string, visiblePart: () => number): Cancel {
    this.#visibleParts.set(vid, visiblePart)
    this.check()
    return () => {
      this.#visibleParts.delete(vid)
      VideoConfig.forget(vid)
    }
  }

  /** A video of another screen goes on. */
  pause() {
    if (this.#visibleParts.has(VideoConfig.vid)) VideoConfig.pause()
  }

  readonly didScroll = () => {
    this.#pauseIfOutOfView()
    this.check(scrollPause)
  }

  /** Starts nothing until the work is done and so many milliseconds have passed. */
  async holdDuring(work: Promise<unknown>, delay = 0) {
    this.#holds++
    try {
      await work
    } finally {
      this.#holds--
      this.check(delay)
    }
  }

  /** Something may have moved. Looks after the next drawing, and no sooner than anybody has asked. */
  check(delay = 0) {
    this.#notBefore = Math.max(this.#notBefore, performance.now() + delay)
    clearTimeout(this.#timer)
    if (this.screen.mounted)
      this.#timer = setTimeout(() => this.#choose(), this.#notBefore - performance.now())
  }

  #choose() {
    this.#pauseIfOutOfView()
    if (this.#holds || !this.screen.isInFront || !isInFront()) return
    const inView = [...this.#visibleParts].filter(([, part]) => part() >= startingPart).map(([vid]) => vid)
    if (inView[0] && !inView.includes(VideoConfig.vid)) VideoConfig.play(inView[0])
  }

  #pauseIfOutOfView() {
    const visiblePart = this.#visibleParts.get(VideoConfig.vid)
    if (visiblePart && visiblePart() < stoppingPart) VideoConfig.pause()
  }
}
