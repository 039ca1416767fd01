import { silence } from '../manager/sound/silence'
import { whenOnlineAgain } from '../answers/when_online'
import { Watchers } from '../utils/watchers'
import type { ArgsOf, ResultOf, RouteName } from './route_types'
import { showErrorSnackBar } from '../utils/message'
import type { AnyPageState, Page, PageState } from './page_state'
import { type RouteKind, routeKinds } from './route_kinds'

export interface RouteEntry {
  kind: RouteKind | ((args: never) => RouteKind)
  load: () => Promise<Page>
}

/** One screen or dialog on the stack. */
export interface Route {
  readonly id: number
  /** Dialogs and sheets opened without a name have none, and nobody is told of them. */
  readonly name?: string
  readonly args?: unknown
  readonly kind: RouteKind
  readonly page: Page
  readonly state: AnyPageState
  /** Its life has ended; it is still seen on its way out, or under the screen that replaced it. */
  leaving?: 'popped' | 'replaced'
  finish(result: unknown): void
}

/** A screen that is to be opened. */
interface Wish {
  /** Dialogs have none. */
  name?: string
  args: unknown
  loadRow: () => Promise<{ kind: RouteKind; page: Page }>
  /** Which of the open screens stay below it. */
  isKept: (route: Route) => boolean
  /** Whether the screen that it belongs to is still there. */
  isWanted: () => boolean
  /** Nobody has asked for it again. */
  isRepeat?: boolean
}

/** A screen that has been asked for, and whose code is on its way. */
interface Opening {
  /** How many screens will lie below it. None when it is to be the only one, as after a sign-in or a sign-out. */
  kept: number
  isWanted: Wish['isWanted']
  callOff: () => void
}

/** What an opening gives that came to nothing: the screen was called off, or couldn't be fetched. */
const neverOpened = Symbol('never opened')

type Args<N extends RouteName> = ArgsOf<N> extends void ? [] : [ArgsOf<N>]
type Result<N extends RouteName> = Promise<ResultOf<N> | undefined>

/**
 * The code and the styles of a screen are fetched when it is first opened. The user is told when they can't be had
 * for want of a network.
 */
export async function loadScreen<Screen>(
  load: () => Promise<Screen>,
  isRepeat = false,
): Promise<Screen | undefined> {
  try {
    return await load()
  } catch (error) {
    if (!/^TypeError: .*import|Unable to preload CSS/i.test(String(error))) throw error
    if (!isRepeat) showErrorSnackBar('网络似乎断开啦')
    return undefined
  }
}

/** The one stack of screens. Code without a screen of its own opens and closes screens here, too. */
export class AppNavigator {
  /** From the bottom up, with those that are on their way out. */
  routes: Route[] = []
  #table: Record<string, RouteEntry> = {}
  #loadWholeTable: (() => Promise<Record<string, RouteEntry>>) | undefined
  #fallback = ''
  #nextId = 0
  /** The last wish counts: whatever else is asked for, or opens, calls it off. */
  #opening: Opening | undefined
  /** Opens the only screen that there is to be, which couldn't be fetched. */
  #openMissing = () => {}
  readonly #openWhenOnline = whenOnlineAgain(() => this.#openMissing())
  /** What runs for the user, each with the screen on which he has asked for it. */
  readonly #works = new Map<Promise<unknown>, Route | undefined>()
  readonly #covered = new WeakSet<Route>()
  readonly #watchers = new Watchers()
  readonly #openingWatchers = new Watchers()

  /** `fallback` names the screen that an unknown name opens. With `loadWholeTable`, `table` is only the beginning. */
  install(
    table: Record<string, RouteEntry>,
    fallback: RouteName,
    loadWholeTable?: () => Promise<Record<string, RouteEntry>>,
  ) {
    this.#table = table
    this.#fallback = fallback
    this.#loadWholeTable = loadWholeTable
  }

  /** Calls back at each change of the stack. */
  watch(changed: () => void) {
    return this.#watchers.add(changed)
  }

  /** Calls back also when a screen, or something that the user waits for, begins or ceases to be on its way. */
  watchOpenings(changed: () => void) {
    return this.#openingWatchers.add(changed)
  }

  /** A screen is on its way. */
  get isOpening(): boolean {
    return this.#opening?.isWanted() ?? false
  }

  /** The user waits for something on the screen in front. */
  get isBusy(): boolean {
    return this.isOpening || [...this.#works.values()].includes(this.top)
  }

  /**
   * Shows that something runs which the user has asked for in a menu or a row: its screen has no sign of its own for
   * it, as an editor has.
   */
  async showBusy<Result>(work: Promise<Result>): Promise<Result> {
    this.#works.set(work, this.top)
    this.#openingWatchers.tell()
    try {
      return await work
    } finally {
      this.#works.delete(work)
      this.#openingWatchers.tell()
    }
  }

  /** How often the phone's back button has something to leave or to call off. */
  get depth(): number {
    return Math.max(this.open.length - 1, this.isOpening ? this.#opening!.kept : 0)
  }

  get open(): Route[] {
    return this.routes.filter(route => !route.leaving)
  }

  get top(): Route | undefined {
    return this.open.at(-1)
  }

  /** Opens a screen; the promise gives what it is left with, and nothing when it never opened. */
  push<N extends RouteName>(name: N, ...[args]: Args<N>): Result<N> {
    return resultOf(this.#push(name, args, () => true, this.#whileOpen(this.top))) as Result<N>
  }

  /** Opens a screen whose closing leads on. False when it never opened, and so was never closed either. */
  async pushUntilClosed<N extends RouteName>(name: N, ...[args]: Args<N>): Promise<boolean> {
    return (await this.#push(name, args, () => true, this.#whileOpen(this.top))) !== neverOpened
  }

  /** Opens a screen in the place of `screen`; nothing opens when that has gone, or goes while the code is loaded. */
  pushReplacement<N extends RouteName>(screen: AnyPageState, name: N, ...[args]: Args<N>): Result<N> {
    const isKept = (route: Route) => route.state !== screen
    return resultOf(this.#push(name, args, isKept, () => screen.mounted)) as Result<N>
  }

  /** The same for a screen whose work is done, and mustn't be done again: it closes even if the next never opens. */
  async leaveFor<N extends RouteName>(screen: AnyPageState, name: N, ...args: Args<N>): Promise<void> {
    if (screen.mounted) await this.pushReplacement(screen, name, ...args)
    screen.pop()
  }

  /** Opens a screen and removes those from the top down to the first that `isKept` names. */
  pushAndRemoveUntil<N extends RouteName>(
    name: N,
    isKept: (route: Route) => boolean,
    ...[args]: Args<N>
  ): Result<N> {
    const { open } = this
    const kept = open.slice(0, open.findLastIndex(isKept) + 1)
    const isWanted = this.#whileOpen(kept.at(-1))
    return resultOf(this.#push(name, args, route => kept.includes(route), isWanted)) as Result<N>
  }

  /**
   * Opens a screen as the only one. The others have nothing to do any more, so one that can't be fetched opens when the
   * connection returns.
   */
  pushAlone<N extends RouteName>(name: N, ...args: Args<N>): Result<N> {
    return this.pushAndRemoveUntil(name, () => false, ...args)
  }

  /** Opens a dialog or sheet that has no name. */
  show<Args, Result>(
    page: Page<PageState<Args, Result>>,
    args: NoInfer<Args>,
    kind: RouteKind = routeKinds.dialog,
  ): Promise<Result | undefined> {
    return this.#add(undefined, page, kind, args, () => true) as Promise<Result | undefined>
  }

  /** The same for one whose code is fetched when it is first opened. */
  fetchAndShow<Args, Result>(
    load: () => Promise<Page<PageState<Args, Result>>>,
    args: NoInfer<Args>,
    kind: RouteKind = routeKinds.dialog,
  ): Promise<Result | undefined> {
    const loadRow = async () => ({ kind, page: await load() })
    const isWanted = this.#whileOpen(this.top)
    const opening = this.#fetch({ args, loadRow, isKept: () => true, isWanted })
    return resultOf(opening) as Promise<Result | undefined>
  }

  pop(result?: unknown) {
    if (this.top) this.remove(this.top, result)
  }

  /** Pops what lies above the topmost screen of that name; nothing when there is none. */
  popUntil(name: RouteName) {
    const open = this.open
    const index = open.findLastIndex(route => route.name === name)
    if (index < 0) return
    for (const route of open.slice(index + 1).toReversed()) this.#end(route, 'popped')
    this.#changed()
  }

  /** Removes one route, wherever it lies; doing it again does nothing. */
  remove(route: Route, result?: unknown) {
    if (route.leaving) return
    this.#end(route, 'popped', result)
    this.#changed()
  }

  /** The user has turned to something else than the screen that is on its way. A sign-in or sign-out goes on. */
  callOff() {
    if (!this.#opening?.kept) return
    this.#expect(undefined)
    this.#openingWatchers.tell()
  }

  /** The phone's back button. The last screen stays. */
  back() {
    if (this.isOpening && this.#opening!.kept) return this.callOff()
    const { top } = this
    if (top && this.open.length > 1 && top.state.onBack()) this.remove(top)
  }

  /** For the view: a route whose life has ended is no longer seen. */
  hasLeft(route: Route) {
    if (!this.routes.includes(route)) return
    this.routes = this.routes.filter(other => other !== route)
    this.#changed()
  }

  /** Loads a screen's code before it is opened. */
  async prefetch(name: string) {
    try {
      if (!this.#table[name]) await this.#completeTable()
      await this.#table[name]?.load()
    } catch {
      // Nobody has asked for the screen yet. Opening it tries again, and tells of a failure.
    }
  }

  async #completeTable() {
    if (this.#loadWholeTable) this.#table = await this.#loadWholeTable()
  }

  #whileOpen(route: Route | undefined) {
    return () => !route?.leaving
  }

  #push(
    name: string,
    args: unknown,
    isKept: (route: Route) => boolean,
    isWanted: () => boolean,
  ): Promise<unknown> {
    const loadRow = async () => {
      if (!this.#table[name]) await this.#completeTable()
      const { kind, load } = this.#table[name] ?? {
        ...this.#table[this.#fallback]!,
        kind: routeKinds.catchAll,
      }
      return { kind: typeof kind === 'function' ? kind(args as never) : kind, page: await load() }
    }
    return this.#fetch({ name, args, loadRow, isKept, isWanted })
  }

  #expect(opening: Opening | undefined) {
    this.#opening?.callOff()
    this.#opening = opening
  }

  async #fetch(wish: Wish): Promise<unknown> {
    const { name, args, loadRow, isKept, isWanted, isRepeat } = wish
    let callOff = () => {}
    const calledOff = new Promise<undefined>(end => (callOff = () => end(undefined)))
    const opening = { kept: this.open.filter(isKept).length, isWanted, callOff }
    // Signing in or out replaces every screen: what the old ones still open would lie on the new.
    if (!isWanted() || (this.#opening?.kept === 0 && opening.kept)) return neverOpened
    if (!opening.kept) this.#openMissing = () => {}
    this.#expect(opening)
    this.#openingWatchers.tell()
    let loaded: { kind: RouteKind; page: Page } | undefined
    let isLastWish = false
    try {
      loaded = await Promise.race([loadScreen(loadRow, isRepeat), calledOff])
    } finally {
      isLastWish = this.#opening === opening
      if (isLastWish) this.#opening = undefined
      if (!loaded) this.#openingWatchers.tell()
    }
    if (!loaded && isLastWish && !opening.kept)
      return new Promise(resolve => {
        this.#openMissing = () => resolve(this.#fetch({ ...wish, isRepeat: true }))
        this.#openWhenOnline()
      })
    if (!loaded || !isLastWish || !isWanted()) return neverOpened
    return this.#add(name, loaded.page, loaded.kind, args, isKept)
  }

  #add(
    name: string | undefined,
    page: Page,
    kind: RouteKind,
    args: unknown,
    isKept: (route: Route) => boolean,
  ): Promise<unknown> {
    if (this.#opening?.kept) this.#expect(undefined)
    return new Promise(finish => {
      const state = new page.State()
      const route: Route = { id: this.#nextId++, name, args, kind, page, state, finish }
      // The old screens hear first, so that what the new one sets as it begins is what holds.
      for (const other of this.open.toReversed()) if (!isKept(other)) this.#end(other, 'replaced')
      if (name) silence()
      this.routes = [...this.routes, route]
      this.#tellCovered()
      state.start(
        args,
        result => this.remove(route, result),
        () => this.top === route,
      )
      this.#changed()
    })
  }

  #end(route: Route, leaving: Route['leaving'], result?: unknown) {
    route.leaving = leaving
    route.state.end()
    route.finish(result)
  }

  /** A route is covered while one with a name lies anywhere above it. */
  #tellCovered() {
    for (const route of this.open) {
      // Asked anew for each, since whoever is told may open or close a screen.
      const { open } = this
      if (route.leaving) continue
      const isCovered = open.slice(open.indexOf(route) + 1).some(other => other.name)
      if (isCovered === this.#covered.has(route)) continue
      if (isCovered) {
        this.#covered.add(route)
        route.state.didPushNext()
      } else {
        this.#covered.delete(route)
        route.state.didPopNext()
      }
    }
  }

  #changed() {
    this.#tellCovered()
    this.#watchers.tell()
    this.#openingWatchers.tell()
  }
}

async function resultOf(opening: Promise<unknown>): Promise<unknown> {
  const result = await opening
  return result === neverOpened ? undefined : result
}

export const appNavigator = new AppNavigator()
