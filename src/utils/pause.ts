export const pause = (milliseconds: number): Promise<void> =>
  new Promise(resolve => setTimeout(resolve, milliseconds))

/** How long a slow phone takes to draw a screen. What would only hold that up begins later. In milliseconds. */
export const drawingTime = 150

/** So many milliseconds at most a screen holds back what its first replies would move. */
const longestBlank = 1500

/** Waits for replies that tell how much room something takes, however they end. */
export const roomKnown = (...replies: Promise<unknown>[]): Promise<unknown> =>
  Promise.race([Promise.allSettled(replies), pause(longestBlank)])

/** In milliseconds: the user waits for it, after a request that has had its time. */
const longestLookUp = 3000

/** Waits for what a look-up tells, but no longer than that. */
export const waitBriefly = <Told>(told: Promise<Told>): Promise<Told | void> =>
  Promise.race([told, pause(longestLookUp)])
