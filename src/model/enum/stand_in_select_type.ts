/** The tabs of the stand-in directory. */
export enum AIStandInSelectType {
  Recommend,
  /** Stand-ins with whom the user has chatted. */
  UserChatedAIStandIn,
  /** People who have chatted with the user's stand-in. */
  AIStandInChatedUsers,
}
