import type { PermissionKind } from '../../../model/enum/app_state'

type Permission = { permission: PermissionKind }

/** What a page must ask for; the files that the user picks are free to it. */
const streams: { [K in PermissionKind]?: MediaStreamConstraints } = {
  microphone: { audio: true },
  camera: { video: true },
}

export const open = () => ({
  /** "granted", "prompt" when the browser would ask the user, "denied" when it no longer does. */
  status: async ({ permission }: Permission): Promise<string> =>
    streams[permission]
      ? (await navigator.permissions.query({ name: permission as never })).state
      : 'granted',

  /** Asks the user, and gives whether he agrees. */
  async request({ permission }: Permission): Promise<boolean> {
    const stream = await navigator.mediaDevices
      .getUserMedia(streams[permission])
      // Without a device there is nothing to allow, either.
      .catch(() => undefined)
    for (const track of stream?.getTracks() ?? []) track.stop()
    return stream !== undefined
  },
})
