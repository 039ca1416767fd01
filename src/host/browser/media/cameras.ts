type LensDirection = 'front' | 'back' | 'external'

const isPhone = () => /Android|iPhone|iPad/.test(navigator.userAgent)

/** Phones write it into the camera's name. A computer's camera looks at its user. */
export function directionOf(label: string): LensDirection {
  if (/back|rear|environment|后/i.test(label)) return 'back'
  return isPhone() && !/front|user|前/i.test(label) ? 'external' : 'front'
}

export const open = () => ({
  /** Cameras have neither names nor ids before the user has allowed them; a phone then counts as having both. */
  async list(): Promise<{ id: string; lensDirection: LensDirection }[]> {
    const devices = (await navigator.mediaDevices?.enumerateDevices()) ?? []
    const cameras = devices.filter(({ kind }) => kind === 'videoinput')
    if (isPhone() && cameras.length && cameras.every(({ label }) => !label))
      return [
        { id: '', lensDirection: 'back' },
        { id: '', lensDirection: 'front' },
      ]
    return cameras.map(({ deviceId, label }) => ({ id: deviceId, lensDirection: directionOf(label) }))
  },
})
