/** The phone's status bar takes this colour, and its icons the one that contrasts. */
function colorStatusBar(color: string) {
  const { document } = globalThis
  // Screens are also run without anything to see.
  if (!document) return
  const existing = document.querySelector<HTMLMetaElement>('meta[name=theme-color]')
  const meta = existing ?? document.head.appendChild(document.createElement('meta'))
  meta.name = 'theme-color'
  meta.content = color
}

/** For screens that are dark to their edges. */
export const darkMode = () => colorStatusBar('#000000')

export const lightMode = () => colorStatusBar('#ffffff')

/** For a light screen with a dark top, such as a profile's cover. A page doesn't reach the navigation bar. */
export const darkStatusBarMode = darkMode
