import { wishesChanged } from '../../manager/files/source_url'
import { appNavigator } from '../../navigation/navigator'
import { Urgency, type Wish } from '../../utils/lanes'
import { drawingTime } from '../../utils/pause'

/** So much of a picture has to be in view: nobody waits for an edge of the next one. */
const seenPart = 0.1
/**
 * In milliseconds. What comes into view by scrolling may leave it at once, and would then take the line from whatever
 * one stops at.
 */
const passing = 800
/** In pixels. A portrait takes hardly longer than its request: it holds up nobody. */
const smallSide = 130
/** In screens: what a covered screen shows comes after all that lies around the view. */
const covered = 100

const sights = new Map<Element, Sight>()

let scrolled: { list: Node; at: number } | undefined

/** One for all pictures. It costs nothing while nothing is awaited, and no measuring while a list is scrolled. */
let observer: IntersectionObserver | undefined

function observe() {
  // What was covered may be in front now.
  appNavigator.watch(wishesChanged)
  const noteScroll = ({ target }: Event) => (scrolled = { list: target as Node, at: performance.now() })
  document.addEventListener('scroll', noteScroll, { capture: true, passive: true })
  return new IntersectionObserver(
    entries => {
      for (const entry of entries) sights.get(entry.target)?.follow(entry)
      wishesChanged()
      for (const delay of [drawingTime, passing]) setTimeout(wishesChanged, delay)
    },
    { threshold: seenPart },
  )
}

/** How many lengths of the view something lies before it (less than 0) or behind it. */
const beyond = (place: number, length: number) =>
  Math.min(0, place / length) + Math.max(0, place / length - 1)

/** Wants a picture's file as soon as its place is seen, and else the sooner, the nearer that is. */
export class Sight implements Wish {
  isLight = false
  /** The time from which it counts as seen. */
  #seenFrom = Infinity
  /** Until then its place isn't known, or what the user sees of the same screen may still be asked for. */
  #aheadFrom = Infinity
  #hasEnded = false

  constructor(private readonly place: Element) {}

  /** It is first asked when the file turns out to be missing. Only then the place is watched. */
  urgency() {
    if (this.#hasEnded) return undefined
    if (!sights.has(this.place)) {
      sights.set(this.place, this)
      observer ??= observe()
      observer.observe(this.place)
    }
    const isSeen = this.#seenFrom <= performance.now()
    return isSeen && !this.place.closest('[inert]') ? Urgency.Seen : Urgency.Ahead
  }

  /** In screens. Scrolling on is likelier than going back or aside, which count one more. */
  distance() {
    // A hidden page draws no frames.
    if (performance.now() < this.#aheadFrom && !document.hidden) return Infinity
    const [box] = this.place.getClientRects()
    // It lies in a row that is far away.
    if (!box) return Infinity
    const down = beyond(box.top + box.height / 2, innerHeight)
    const aside = beyond(box.left + box.width / 2, innerWidth)
    const steps = Number(down < 0) + Number(aside !== 0)
    return Math.abs(down) + Math.abs(aside) + steps + (this.place.closest('[inert]') ? covered : 0)
  }

  follow({ intersectionRatio, boundingClientRect: { width, height } }: IntersectionObserverEntry) {
    const now = performance.now()
    const side = Math.max(width, height)
    // In a row that is far away, nothing has a size.
    this.isLight = side > 0 && side <= smallSide
    const isPassing =
      !this.isLight && scrolled && now - scrolled.at < drawingTime && scrolled.list.contains(this.place)
    this.#seenFrom = intersectionRatio < seenPart ? Infinity : now + (isPassing ? passing : 0)
    this.#aheadFrom = Math.min(this.#aheadFrom, now + drawingTime)
  }

  end() {
    this.#hasEnded = true
    if (sights.get(this.place) !== this) return
    sights.delete(this.place)
    observer!.unobserve(this.place)
    wishesChanged()
  }
}
