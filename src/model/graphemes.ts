let segmenter: Intl.Segmenter | undefined

/** Where each grapheme of a text begins. The segmenter comes with the first text, as it takes a slow phone 0.1 s. */
export const graphemesIn = (text: string): Intl.Segments => (segmenter ??= new Intl.Segmenter()).segment(text)

/** What a reader takes for one character each: an emoji may consist of many. */
export const graphemesOf = (text: string): string[] => Array.from(graphemesIn(text), ({ segment }) => segment)
