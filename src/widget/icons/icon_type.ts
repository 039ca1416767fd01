import type { Painter } from './drawing'

/** Every icon of the interface. Each is its own painter, so a screen loads only the files whose icons it names. */
export * as IconType from './icons'

export type IconType = Painter
