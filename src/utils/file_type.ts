/** What files begin with, letter for byte. */
const beginnings: [RegExp, extension: string][] = [
  [/^\xff\xd8\xff/, 'jpg'],
  [/^\x89PNG/, 'png'],
  [/^GIF8/, 'gif'],
  [/^RIFF[^]{4}WEBP/, 'webp'],
  [/^RIFF[^]{4}WAVE/, 'wav'],
  [/^OggS/, 'ogg'],
  [/^fLaC/, 'flac'],
  [/^[^]E\xdf\xa3/, 'webm'],
  [/^[^]{4}ftypavif/, 'avif'],
  [/^[^]{4}ftyp(hei|mif|msf)/, 'heic'],
  [/^[^]{4}ftypM4A/, 'm4a'],
  [/^[^]{4}ftyp/, 'mp4'],
  [/^\xff[\xf0\xf1\xf8\xf9]/, 'aac'],
  // With and without a preface. Not every 0xff begins one: quiet recordings are full of them.
  [/^(ID3|\xff[\xe2\xe3\xf2\xf3\xfa\xfb])/, 'mp3'],
]

/** The extension that a file should have by its content; none for bare samples and whatever else isn't known. */
export async function extensionOf(file: Blob): Promise<string> {
  const start = String.fromCharCode(...new Uint8Array(await file.slice(0, 12).arrayBuffer()))
  return beginnings.find(([beginning]) => beginning.test(start))?.[1] ?? ''
}
