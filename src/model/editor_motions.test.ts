import { expect, test } from 'vitest'
import { animationAt, animations, type Pose, transitionAt, transitions } from './editor_motions'
import { AnimationType, VideoTransferType } from './enum/editor'

/** What can be seen of a pose. */
const seen = ({ x, y, scale, rotation, opacity, blur, veil }: Pose) =>
  [x, y, scale - 1, rotation, opacity - 1, blur, veil?.opacity ?? 0].filter(difference => difference !== 0)

test('every animation ends at rest and stays there, and every transition begins and ends so', () => {
  for (const type of Object.keys(animations))
    expect([1, 5].flatMap(t => seen(animationAt(Number(type), t)))).toEqual([])
  for (const type of Object.keys(transitions))
    expect([0, 1].flatMap(t => seen(transitionAt(Number(type), t)))).toEqual([])
})

test.each([
  [AnimationType.FADE_IN, 0.5, { opacity: 0.125 }],
  [AnimationType.ZOOM_OUT, 0, { scale: 27 }],
  [AnimationType.DROP_IN, 0.5, { x: 0, y: -0.125 }],
  [AnimationType.MOVE_IN, 0, { x: -1, y: 0 }],
])('animation %i at %f', (type, t, pose) => expect(animationAt(type, t)).toMatchObject(pose))

test.each([
  [VideoTransferType.BLACK, { veil: { opacity: 0.5 } }, { veil: { opacity: 0.5 } }],
  [VideoTransferType.ZOOM_IN, { scale: 0.25 }, { scale: 0.25 }],
  [VideoTransferType.ZOOM_OUT, { scale: 1.5 }, { scale: 1.5 }],
  [VideoTransferType.LEFT_IN, { x: 0.5 }, { x: -0.5 }],
  [VideoTransferType.RIGHT_IN, { x: -0.5 }, { x: 0.5 }],
  [VideoTransferType.TOP_IN, { y: 0.25 }, { y: 0.25 }],
  [VideoTransferType.BOTTOM_IN, { y: -0.5 }, { y: 0.5 }],
])('transition %i takes the first clip out and brings the second in', (type, leaving, coming) =>
  expect([transitionAt(type, 0.25), transitionAt(type, 0.75)]).toMatchObject([leaving, coming]),
)
