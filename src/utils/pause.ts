export const pause = (milliseconds: number): Promise<void> =>
  new Promise(resolve => setTimeout(resolve, milliseconds))

/** How long a slow phone takes to draw a screen. What would only hold that up begins later. In milliseconds. */
export const drawingTime = 150
