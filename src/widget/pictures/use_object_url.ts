import { useLayoutEffect, useMemo } from 'preact/hooks'

/** An address for a picture in memory, which ends with the component. */
export function useObjectUrl(picture: Blob | Uint8Array): string {
  const url = useMemo(
    () => URL.createObjectURL(picture instanceof Blob ? picture : new Blob([picture.slice()])),
    [picture],
  )
  useLayoutEffect(() => () => URL.revokeObjectURL(url), [url])
  return url
}
