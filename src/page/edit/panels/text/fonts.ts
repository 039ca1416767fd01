import { deleteCachedCopy } from '../../../../manager/files/source_url'
import type { ResourceState } from '../../../../model/enum/editor'
import { EditConfig } from '../../edit_config'

export interface Font {
  name: string
  url: string
  state: ResourceState
}

/** By the key of the file. A font stays registered for as long as the app runs. */
const registrations = new Map<string, Promise<boolean>>()

async function register({ name, url }: Font): Promise<boolean> {
  try {
    const data = await EditConfig.readFontData(url)
    // It serves every weight as it was designed. Chromium would thicken its strokes for a bold text.
    document.fonts.add(await new FontFace(name, data, { weight: '100 900' }).load())
    return true
  } catch {
    // The next try fetches it anew.
    await deleteCachedCopy(url)
    registrations.delete(url)
    return false
  }
}

/** Fetches a font if it isn't on the phone, and answers whether texts can now be drawn in it. */
export function registerFont(font: Font): Promise<boolean> {
  const registration = registrations.get(font.url) ?? register(font)
  registrations.set(font.url, registration)
  return registration
}
