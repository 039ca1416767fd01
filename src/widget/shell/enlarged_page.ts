import './enlarged_page.css'

/** Two fingers have enlarged the page. */
export const isPageEnlarged = () => visualViewport!.scale > 1.01

/** Lets styles know it: by `data-enlarged` on the root. */
export function followEnlargement() {
  visualViewport!.addEventListener('resize', () =>
    document.documentElement.toggleAttribute('data-enlarged', isPageEnlarged()),
  )
}
