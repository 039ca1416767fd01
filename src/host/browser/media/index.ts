import type { Files } from '../../../channel/phone'
import type { Channels, Methods } from '../../channels'

/** What the modules of a channel work with. */
export interface Host {
  files: Files
  emit: (channel: string, event: unknown) => void
}

type Module = { open(host: Host): Methods }

/** Loaded at their first call: the first screen needs none of them. */
const modules: Record<string, () => Promise<Module>> = {
  'quorbel/common': () => import('./common'),
  'quorbel/audio': () => import('./audio'),
  'quorbel/oss': () => import('./object_storage'),
  'audio player': () => import('./audio_player'),
  speech: () => import('./speech'),
  screen: () => import('./screen'),
  ffmpeg: () => import('./ffmpeg'),
  waveform: () => import('./waveform'),
  cameras: () => import('./cameras'),
  notifications: () => import('./notifications'),
  permissions: () => import('./permissions'),
  accounts: () => import('./accounts'),
  gallery: () => import('./gallery'),
  share: () => import('./share'),
}

export function answerMedia(channels: Channels, files: Files) {
  const host: Host = { files, emit: (channel, event) => channels.emit(channel, event) }
  for (const [channel, load] of Object.entries(modules)) {
    let opened: Promise<Methods> | undefined
    channels.modules.set(channel, () => {
      opened ??= load().then(module => module.open(host))
      // Without a network a module may not arrive; the next call tries again.
      opened.catch(() => (opened = undefined))
      return opened
    })
  }
}
