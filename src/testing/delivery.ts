import { eventBus } from '../eventbus/event_bus'

class Mark {}

/** For tests: done once everything fired before has been heard, and its hearers have done what they can do at once. */
export const delivered = () =>
  new Promise<void>(resolve => {
    const cancel = eventBus.on(Mark, () => {
      cancel()
      setTimeout(resolve)
    })
    eventBus.fire(new Mark())
  })
