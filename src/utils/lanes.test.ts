import { expect, test } from 'vitest'
import { Lanes, Urgency, type Wish } from './lanes'
import { pause } from './pause'

const { Awaited, Seen, Ahead } = Urgency

/** Three lanes, one of which only light work may take, and on which each piece of work ends when it is told to. */
class Road {
  readonly lanes = new Lanes(3, 2)
  readonly begun: string[] = []
  readonly #ends = new Map<string, () => void>()

  /** Takes its place with a wish that can be changed. */
  ask(name: string, urgency: Urgency | undefined, away = 0, isLight = false) {
    const wish = { now: urgency, away }
    const wishes: Wish[] = [{ urgency: () => wish.now, distance: () => wish.away, isLight }]
    const result = this.lanes.take(wishes, () => {
      this.begun.push(name)
      return new Promise((_, fail) => this.#ends.set(name, () => fail(new Error(name))))
    })
    return { wish, wishes, end: result.catch((error: Error) => error.message) }
  }

  /** It fails, which makes room as well. */
  async end(name: string) {
    this.#ends.get(name)!()
    await pause(0)
  }
}

test('what is seen goes side by side, what is awaited at once, and the rest alone, the nearest first', async () => {
  const road = new Road()
  for (const name of ['seen', 'seen too', 'third']) road.ask(name, Seen)
  road.ask('portrait', Seen, 0, true)
  road.ask('second', Ahead, 1)
  road.ask('next', Ahead, 0.5)
  road.ask('hidden', Ahead, Infinity)
  road.ask('voice', Awaited)
  await pause(0)
  const rounds: string[] = []
  for (const name of ['portrait', 'voice', 'seen', 'seen too', 'third', 'next', 'second']) {
    rounds.push(road.begun.join())
    await road.end(name)
  }
  const atOnce = 'seen,seen too,portrait,voice'
  expect(rounds).toEqual([
    atOnce,
    atOnce,
    atOnce,
    `${atOnce},third`,
    `${atOnce},third`,
    `${atOnce},third,next`,
    `${atOnce},third,next,second`,
  ])
})

test('what is awaited takes no lane from what is seen', async () => {
  const road = new Road()
  for (const name of ['saved', 'saved too', 'saved as well']) road.ask(name, Awaited)
  for (const name of ['seen', 'seen too', 'third']) road.ask(name, Seen)
  await pause(0)
  expect(road.begun.slice(3)).toEqual(['seen', 'seen too'])
})

test('light work ahead goes side by side, but passes nothing nearer, nor holds up what comes after it', async () => {
  const road = new Road()
  for (const [away, name] of ['a', 'b', 'c', 'photo', 'd'].entries())
    road.ask(name, Ahead, away, name !== 'photo')
  const rounds: string[] = []
  for (const name of ['a', 'b', 'c', 'photo', 'd']) {
    await pause(0)
    rounds.push(road.begun.join(''))
    await road.end(name)
  }
  expect(rounds).toEqual(['abc', 'abc', 'abc', 'abcphoto', 'abcphotod'])
})

test('what waits moves up when it comes into view or is awaited, and goes when nobody wants it any more', async () => {
  const road = new Road()
  road.ask('first', Ahead)
  const [scrolledTo, tapped, left] = ['scrolled to', 'tapped', 'left'].map(name => road.ask(name, Ahead))
  scrolledTo!.wish.now = Seen
  road.lanes.look()
  tapped!.wishes.push({ urgency: () => Awaited })
  left!.wish.now = undefined
  road.lanes.look()
  await pause(0)
  expect(road.begun).toEqual(['first', 'scrolled to', 'tapped'])
  expect(await left!.end).toBeUndefined()
})
