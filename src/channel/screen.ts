import type { Cancel } from '../eventbus/event_bus'
import { listenToLifecycle } from '../utils/lifecycle'
import { methodChannel, nothing } from './method_channel'

const call = methodChannel('screen')

/** Whether the phone's screen stays lit though nobody touches it. */
export const keepScreenOn = (isOn: boolean) => call('keepOn', nothing, { isOn })

/**
 * Keeps the screen lit until it is called off, for work that needs the app in front: soon after the screen has gone
 * dark, the phone halts whatever the app does. A phone that can't do it works all the same.
 */
export function keepScreenOnDuringWork(): Cancel {
  const ask = (isOn: boolean) => void keepScreenOn(isOn).catch(() => {})
  ask(true)
  // Whoever leaves the app loses it.
  const stopListening = listenToLifecycle(state => state === 'resumed' && ask(true))
  return () => {
    stopListening()
    ask(false)
  }
}
