import type { RouteKind } from '../../navigation/route_kinds'

const frames = {
  fade: [{ opacity: 0 }, { opacity: 1 }],
  up: [{ transform: 'translateY(100%)' }, { transform: 'none' }],
}
const curves = {
  side: 'cubic-bezier(0.2, 0.8, 0.2, 1)',
  fade: 'linear',
  up: 'cubic-bezier(0.65, 0, 0.35, 1)',
}

const [outside, inPlace, aside] = ['translateX(100%)', 'none', 'translateX(-33.3%)']

/** What lies below a screen, but for what is on its own way out. */
function* below(screen: HTMLElement): Generator<HTMLElement> {
  let lower = screen
  while ((lower = lower.previousElementSibling as HTMLElement))
    if (lower.dataset.leaving !== 'popped') yield lower
}

const slides = new WeakMap<HTMLElement, Animation>()

/** Goes on from where the element is, if a finger drags it or it is still sliding. */
function slide(element: HTMLElement, start: string, end: string, duration: number) {
  const last = slides.get(element)
  const isMoved = element.style.transform || last?.playState === 'running'
  const frames = [{ transform: isMoved ? getComputedStyle(element).transform : start }, { transform: end }]
  last?.cancel()
  Object.assign(element.style, { transform: '', willChange: '' })
  const fill = end === outside ? 'forwards' : 'none'
  const animation = element.animate(frames, { duration, easing: curves.side, fill })
  slides.set(element, animation)
  return animation
}

/** The new screen comes from the right, and what lies below it goes a third as far to the left. */
function slideSideways(screen: HTMLElement, isIn: boolean, duration: number) {
  for (const lower of below(screen)) {
    if (isIn) slide(lower, inPlace, aside, duration)
    else slide(lower, aside, inPlace, duration)
  }
  return isIn ? slide(screen, outside, inPlace, duration) : slide(screen, inPlace, outside, duration)
}

/** Moves a screen by a share of its width from its place, as a finger drags it out. */
export function dragSideways(screen: HTMLElement, share: number) {
  const move = (element: HTMLElement, to: number) => {
    // Or it would be painted anew at each step.
    element.style.willChange = 'transform'
    element.style.transform = `translateX(${100 * to}%)`
  }
  move(screen, share)
  for (const lower of below(screen)) move(lower, (share - 1) / 3)
}

/** Plays a route's way in or out; ends when it has played. */
export async function playTransition(
  element: HTMLElement,
  { transition, forward, reverse }: RouteKind,
  isIn: boolean,
) {
  const duration = isIn ? forward : reverse
  if (!duration) return
  const animation =
    transition === 'side'
      ? slideSideways(element, isIn, duration)
      : element.animate(frames[transition], {
          duration,
          easing: curves[transition],
          direction: isIn ? 'normal' : 'reverse',
          fill: isIn ? 'none' : 'forwards',
        })
  // Rejects when the element goes before the end: then there is nothing left to show.
  await animation.finished.catch(() => {})
}
