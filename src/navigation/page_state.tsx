import { Component, type ComponentType, type JSX } from 'preact'
import { learn } from '../answers/look_up'
import type { OwnChanges } from '../answers/own_changes'
import { type Cancel, eventBus, type EventClass } from '../eventbus/event_bus'
import type { BodyKeys, BodyOf, Question } from '../net/http_api/endpoint'
import type { BaseResponse } from '../net/response/base_response'

/**
 * What a screen knows and does, without a DOM. Records are shared and changed in place, so drawing is asked for:
 * by setting a field marked `@state`, or with `redraw()`.
 */
export abstract class PageState<Args = void, Result = void> {
  declare readonly args: Args
  /** Set by the navigator: leaves the screen and hands its result to whoever opened it. */
  declare pop: (result?: Result) => void

  #isDisposed = false
  readonly #cancels: Cancel[] = []
  #draw = () => {}
  #isOnTop = () => true
  /** The latest one by each endpoint. */
  readonly #questions = new Map<unknown, symbol>()

  /** Runs before the first drawing. */
  initState() {}
  /** Another screen covers this one; a dialog without a name doesn't. All sound has been ended by then. */
  didPushNext() {}
  /** The last screen above has gone. */
  didPopNext() {}
  /** False keeps the screen when the phone's back button is pressed. */
  onBack(): boolean {
    return true
  }
  /** Runs when the screen has gone; subscriptions have ended by then. */
  dispose() {}

  get mounted(): boolean {
    return !this.#isDisposed
  }

  /** Nothing lies above it, not even a dialog: to be asked before a late reply opens anything. */
  get isInFront(): boolean {
    return this.mounted && this.#isOnTop()
  }

  redraw() {
    if (this.mounted) this.#draw()
  }

  /** Hears events for as long as the screen lives. */
  listen<T extends object>(type: EventClass<T>, hear: (event: T) => void) {
    this.endWith(eventBus.on(type, hear))
  }

  /**
   * Asks the server for what the screen shows, until it has answered. Meanwhile a later question by the same endpoint takes
   * its place. The user is told once why it can't be had. Ends with the first try.
   */
  learn<Keys extends BodyKeys, View>(
    question: Question<Keys, View>,
    body: BodyOf<Keys>,
    take: (reply: View) => unknown,
    tell?: (failure: BaseResponse) => unknown,
  ): Promise<void> {
    const id = Symbol()
    this.#questions.set(question, id)
    const isWanted = () => this.mounted && this.#questions.get(question) === id
    return learn(isWanted, () => question(body), take, tell)
  }

  /** Something else that ends with the screen. */
  endWith(cancel: Cancel) {
    if (this.mounted) this.#cancels.push(cancel)
    else cancel()
  }

  /** Acts once after so many milliseconds, unless the screen has gone by then. */
  setTimer(milliseconds: number, act: () => void) {
    const timer = setTimeout(act, milliseconds)
    this.endWith(() => clearTimeout(timer))
  }

  /** For the navigator and for tests: begins the screen's life. */
  start(args: Args, pop: (result?: Result) => void = () => {}, isOnTop = () => true) {
    Object.assign(this, { args, pop })
    this.#isOnTop = isOnTop
    this.initState()
    return this
  }

  /** For the view: what drawing means. */
  drawWith(draw: () => void) {
    this.#draw = draw
  }

  /** For the navigator and for tests: ends the screen's life. */
  end() {
    if (this.#isDisposed) return
    this.#isDisposed = true
    for (const cancel of this.#cancels) cancel()
    this.dispose()
  }
}

/** Marks an accessor whose change draws the screen again. */
export function state<Owner extends { redraw(): void }, T>(
  accessor: ClassAccessorDecoratorTarget<Owner, T>,
): ClassAccessorDecoratorResult<Owner, T> {
  return {
    set(value) {
      accessor.set.call(this, value)
      this.redraw()
    },
  }
}

/**
 * As `state`, for a record that the user edits: it is given with all that he has changed since it may have been asked
 * for. That is since the record before it came, or since the screen opened.
 */
export function stateWith<Owner extends AnyPageState, T extends { id: string }>(changes: OwnChanges<T>) {
  const marks = new WeakMap<Owner, { record: number; next: number }>()
  return (
    accessor: ClassAccessorDecoratorTarget<Owner, T | undefined>,
  ): ClassAccessorDecoratorResult<Owner, T | undefined> => ({
    init(record) {
      marks.set(this, { record: changes.mark, next: changes.mark })
      this.endWith(changes.watch(() => this.redraw()))
      return record
    },
    get() {
      const record = accessor.get.call(this)
      return record && changes.applyTo(record, marks.get(this)!.record)
    },
    set(record) {
      accessor.set.call(this, record)
      marks.set(this, { record: marks.get(this)!.next, next: changes.mark })
      this.redraw()
    },
  })
}

// oxlint-disable-next-line typescript/no-explicit-any -- any screen, whatever its arguments and result
export type AnyPageState = PageState<any, any>

/** A screen as the navigator opens it: how its state is made, and what draws it. */
export interface Page<State extends AnyPageState = AnyPageState> {
  State: new () => State
  /** Draws only the state that was made beside it. */
  View: ComponentType<{ state: AnyPageState }>
}

export function page<State extends AnyPageState>(
  StateClass: new () => State,
  draw: (props: { state: State }) => JSX.Element | null,
): Page<State> {
  class View extends Component<{ state: State }> {
    override componentWillMount() {
      this.props.state.drawWith(() => this.forceUpdate())
    }
    override render() {
      return draw(this.props)
    }
  }
  return { State: StateClass, View: View as unknown as Page['View'] }
}
