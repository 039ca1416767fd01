/** A picture's width and height as it is shown, and the part of them that is wanted. */
export interface Reduction {
  width: number
  height: number
  scale: number
}

/** A JPEG can be decoded at each eighth of its size. */
const steps = 8

/**
 * A JPEG that is hardly larger than wanted: whole, that of a phone's camera may take 800 MB. Fails for any other
 * picture. The decoder gives the largest size within what is asked for, which is therefore a step more than is wanted.
 */
export async function decodeSmaller(file: Blob, { width, height, scale }: Reduction): Promise<ImageBitmap> {
  const most = Math.min(1, scale + 1 / steps)
  const data = await file.arrayBuffer()
  const decoder = new ImageDecoder({
    data,
    // Or there would be two of it.
    transfer: [data],
    type: 'image/jpeg',
    desiredWidth: Math.ceil(width * most),
    desiredHeight: Math.ceil(height * most),
  })
  const { image } = await decoder.decode()
  return createImageBitmap(image).finally(() => {
    image.close()
    decoder.close()
  })
}
