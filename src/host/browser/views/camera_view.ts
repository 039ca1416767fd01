import type { ViewHost } from '../../views'
import { Camera } from '../media/camera'
import type { Lens } from '../media/lens'

type File = { path: string }

/** What a camera sees, of which photos and clips are written to private files. */
export function show(place: HTMLElement, _: object, { files }: ViewHost) {
  const camera = new Camera(place)
  return {
    methods: {
      open: ({ lens, withSound }: { lens: Lens; withSound: boolean }) => camera.open(lens, { withSound }),
      close: () => camera.close(),
      setTorch: ({ isOn }: { isOn: boolean }) => camera.setTorch(isOn),
      takePicture: async ({ path }: File) => files.write(path, await camera.takePhoto()),
      startRecording: () => camera.startRecording(),
      stopRecording: async ({ path }: File) => files.write(path, await camera.stopRecording()),
    },
    remove: () => camera.remove(),
  }
}
