import type { PermissionKind } from '../../model/enum/app_state'
import type { MemoryPhone } from './memory_phone'

type Step = 'open' | 'takePicture' | 'startRecording' | 'stopRecording'
type File = { path: string }

/** Gives a phone in memory its cameras, and the permission to use them. A test sets what it needs. */
export class MemoryCamera {
  lenses = ['back', 'front']
  /** What isn't listed is granted. */
  readonly statuses: { [K in PermissionKind]?: string } = {}
  /** What the user answers when the phone asks him. */
  agrees = true
  /** Runs before a step, which it may hold up or fail. */
  readonly before: { [K in Step]?: () => Promise<void> } = {}
  /** The one that is open. */
  lens: string | undefined
  isTorchOn = false

  constructor({ methods, views, files }: MemoryPhone) {
    const kindOf = (args: unknown) => (args as { permission: PermissionKind }).permission
    methods.set('cameras list', () => this.lenses.map(lensDirection => ({ id: '', lensDirection })))
    methods.set('permissions status', args => this.statuses[kindOf(args)] ?? 'granted')
    methods.set('permissions request', args => {
      const isGranted = this.agrees && this.lenses.length > 0
      if (isGranted) delete this.statuses[kindOf(args)]
      return isGranted
    })

    const close = () => void Object.assign(this, { lens: undefined, isTorchOn: false })
    const write = (step: Step) => async (file: File) => {
      await this.before[step]?.()
      await files.write(file.path, new Blob([step]))
    }
    const answers = {
      open: async ({ lens }: { lens: string }) => {
        close()
        await this.before.open?.()
        if (!this.lenses.length) throw new Error('There is no camera')
        this.lens = this.lenses.includes(lens) ? lens : this.lenses[0]
        return true
      },
      close,
      setTorch: ({ isOn }: { isOn: boolean }) => void (this.isTorchOn = isOn),
      takePicture: write('takePicture'),
      startRecording: () => this.before.startRecording?.(),
      stopRecording: write('stopRecording'),
    }
    views.types.camera = { load: async () => ({ show: () => ({ methods: answers, remove: close }) }) }
  }
}
