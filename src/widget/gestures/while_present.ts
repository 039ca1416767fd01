/**
 * For `onScroll`, and what follows a finger: an element still hears of its last movement when its screen has closed and
 * taken it along.
 */
export const whilePresent =
  <T extends Element>(act: (element: T) => void) =>
  ({ currentTarget: element }: { readonly currentTarget: T }) => {
    if (element.isConnected) act(element)
  }
