type Transition = 'side' | 'fade' | 'up'

export interface RouteKind {
  transition: Transition
  /** Milliseconds in and out. */
  forward: number
  reverse: number
  /** The screen below stays visible. */
  isSeeThrough?: boolean
  /** 0xAARRGGBB, laid over the screen below. */
  barrier?: number
  closesOnBarrierTap?: boolean
}

const seeThrough = { isSeeThrough: true }

export const routeKinds = {
  standard: { transition: 'side', forward: 600, reverse: 300 },
  instant: { transition: 'fade', forward: 0, reverse: 0 },
  instantOverlay: { transition: 'fade', forward: 0, reverse: 0, ...seeThrough },
  instantDialog: { transition: 'fade', forward: 0, reverse: 0, ...seeThrough, closesOnBarrierTap: true },
  dialog: { transition: 'fade', forward: 100, reverse: 100, ...seeThrough, closesOnBarrierTap: true },
  viewer: { transition: 'fade', forward: 100, reverse: 100 },
  overlay: { transition: 'fade', forward: 100, reverse: 100, ...seeThrough },
  audioOverlay: { transition: 'fade', forward: 100, reverse: 200, ...seeThrough },
  editorFade: { transition: 'fade', forward: 300, reverse: 200 },
  sheet: { transition: 'up', forward: 600, reverse: 300 },
  dimmedSheet: { transition: 'up', forward: 600, reverse: 300, ...seeThrough, barrier: 0x40000000 },
  albumSheet: { transition: 'up', forward: 500, reverse: 300, ...seeThrough, barrier: 0x40000000 },
  mentionSheet: { transition: 'up', forward: 350, reverse: 250, ...seeThrough, barrier: 0x1a000000 },
  actionSheet: {
    transition: 'fade',
    forward: 250,
    reverse: 200,
    ...seeThrough,
    barrier: 0x40000000,
    closesOnBarrierTap: true,
  },
  catchAll: { transition: 'fade', forward: 300, reverse: 300 },
} satisfies Record<string, RouteKind>
