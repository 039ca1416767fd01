import { double, listOf } from '../model/json'
import { methodChannel } from './method_channel'

const call = methodChannel('waveform')

/** What a sound file of this phone looks like: the loudness, from 0 to 1, of so many equal parts. */
export const extractWaveform = (path: string, count: number) =>
  call('extract', listOf(double()), { path, count })
