import { methodChannel, nothing } from './method_channel'

const call = methodChannel('screen')

/** Whether the phone's screen stays lit though nobody touches it. */
export const keepScreenOn = (isOn: boolean) => call('keepOn', nothing, { isOn })
