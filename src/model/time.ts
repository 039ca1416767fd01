/** Points in time are whole seconds since the epoch, as the server counts them. */
export const nowInSeconds = (): number => Math.floor(Date.now() / 1000)
