import { wishesChanged } from '../../manager/files/source_url'
import { appNavigator } from '../../navigation/navigator'
import { Urgency, type Wish } from '../../utils/lanes'

/** So much of a picture has to be in view: the edge of the next one is no reason to fetch it now. */
const seenPart = 0.5
/** In screens: what a covered screen shows comes after all that lies around the view. */
const covered = 100

const sights = new Map<Element, Sight>()

/** One for all pictures. It costs nothing while nothing is awaited, and no measuring while a list is scrolled. */
let observer: IntersectionObserver | undefined

function observe() {
  // What was covered may be in front now.
  appNavigator.watch(wishesChanged)
  return new IntersectionObserver(
    entries => {
      for (const { target, intersectionRatio } of entries) {
        const sight = sights.get(target)
        if (sight) sight.isInView = intersectionRatio >= seenPart
      }
      wishesChanged()
    },
    { threshold: seenPart },
  )
}

/** How many lengths of the view something lies before it (less than 0) or behind it. */
const beyond = (place: number, length: number) =>
  Math.min(0, place / length) + Math.max(0, place / length - 1)

/** Wants a picture's file as soon as its place is seen, and else the sooner, the nearer that is. */
export class Sight implements Wish {
  /** Unknown until the first frame that has its place. */
  isInView: boolean | undefined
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
    return this.isInView && !this.place.closest('[inert]') ? Urgency.Seen : Urgency.Ahead
  }

  /** In screens. Scrolling on is likelier than going back or aside, which count one more. */
  distance() {
    // A hidden page draws no frames.
    if (this.isInView === undefined && !document.hidden) return Infinity
    const [box] = this.place.getClientRects()
    // It lies in a row that is far away.
    if (!box) return Infinity
    const down = beyond(box.top + box.height / 2, innerHeight)
    const aside = beyond(box.left + box.width / 2, innerWidth)
    const steps = Number(down < 0) + Number(aside !== 0)
    return Math.abs(down) + Math.abs(aside) + steps + (this.place.closest('[inert]') ? covered : 0)
  }

  end() {
    this.#hasEnded = true
    if (sights.get(this.place) !== this) return
    sights.delete(this.place)
    observer!.unobserve(this.place)
  }
}
