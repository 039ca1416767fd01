/**
 * The names along a path of private files. Parts of paths come from the server: one that leads upwards could reach
 * any file, so there is nothing at its end.
 */
export function segmentsOf(path: string): string[] {
  const segments = path.split('/').filter(segment => segment !== '' && segment !== '.')
  if (segments.includes('..')) throw new DOMException(`No place for files: ${path}`, 'NotFoundError')
  return segments
}

/** A file's address within the app: its path. The service worker reads it from there. */
export const fileUrl = (path: string) => path.split('/').map(encodeURIComponent).join('/')
