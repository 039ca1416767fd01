/** The gradient of the user's own voices, and of the bubble in which one is recorded. */
export const ownColors: [string, string, string] = [
  'var(--accent-bright)',
  'var(--accent-mid)',
  'var(--accent-mid)',
]

/** The same with an even run, for a voice that isn't sent yet, or is a sample. */
export const previewColors = ['var(--accent-bright)', 'var(--accent-mid)']

/** Of a voice's pill, in units: longer voices are wider. */
export const voiceWidth = (seconds: number) => 80 + 3 * seconds
