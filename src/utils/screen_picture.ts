interface Size {
  width: number
  height: number
}

/** In pixels, which is 128 MB once it is decoded: with more the browser halts every frame until that is done. */
const mostPixels = 32e6
/** In pixels: more than the width of any phone's screen. */
const widestScreen = 2048

/** The size in which a picture is shown, which the camera may have noted beside the pixels. They aren't decoded for it. */
export async function pictureSizeAt(url: string): Promise<Size> {
  const picture = new Image()
  picture.src = url
  await new Promise((resolve, reject) => {
    picture.onload = resolve
    picture.onerror = () => reject(new Error('No picture'))
  })
  return { width: picture.naturalWidth, height: picture.naturalHeight }
}

export async function pictureSize(file: Blob): Promise<Size> {
  const url = URL.createObjectURL(file)
  return pictureSizeAt(url).finally(() => URL.revokeObjectURL(url))
}

/** The file itself, or a smaller copy of a picture that is larger than a screen can use: the page never decodes that. */
export async function screenPicture(file: Blob, size?: Size): Promise<Blob> {
  const { width, height } = size ?? (await pictureSize(file))
  const area = width * height
  if (area <= mostPixels) return file
  // Hardly any picture is so large.
  const { smallerPicture } = await import('./smaller_picture')
  const scale = Math.min(1, widestScreen / Math.min(width, height), Math.sqrt(mostPixels / area))
  return smallerPicture({ file, width: Math.ceil(width * scale), height: Math.ceil(height * scale) })
}
