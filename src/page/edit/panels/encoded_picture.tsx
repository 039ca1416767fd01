import { useObjectUrl } from '../../../widget/pictures/use_object_url'

/** A frame that the phone's canvas has sent. Given another, it shows the old one until that is decoded. */
export function EncodedPicture({ bytes, hidden }: { bytes: Uint8Array<ArrayBuffer>; hidden?: boolean }) {
  const url = useObjectUrl(bytes)
  return <img src={url} hidden={hidden} alt="" draggable={false} />
}
