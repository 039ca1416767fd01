import { useEffect, useMemo } from 'preact/hooks'

/** A frame that the phone's canvas has sent. Given another, it shows the old one until that is decoded. */
export function EncodedPicture({ bytes, hidden }: { bytes: Uint8Array<ArrayBuffer>; hidden?: boolean }) {
  const url = useMemo(() => URL.createObjectURL(new Blob([bytes])), [bytes])
  useEffect(() => () => URL.revokeObjectURL(url), [url])
  return <img src={url} hidden={hidden} alt="" draggable={false} />
}
