/** The failures that somebody tells apart. The server has more; what it says about them is shown as it stands. */
export enum FailureCode {
  Offline = 1000,
  NoAnswer = 1001,
  BadAnswer = 1002,
  NotSignedIn = 3000,
  TokenExpired = 3001,
  TokenInvalid = 3002,
  ServerInTrouble = 5000,
  /** An upload's grant can be used once: what it was asked for has been done. */
  GrantUsed = 6011,
  /** A set of friends. */
  GroupGone = 6050,
  MediaForbidden = 6136,
  MediaDeleted = 6146,
  ChatGroupGone = 6190,
  ChatGroupLeft = 6191,
  /** The account of whoever wrote the post. */
  AuthorFrozen = 6297,
  AuthorClosed = 6298,
  /** The account that is looked at: one's own in the feed, the owner's at an AI voice. */
  AccountFrozen = 6299,
  AccountClosed = 6300,
  TopicAlreadyRunning = 6401,
  TopicOver = 6403,
  SpeakerNotAwake = 9003,
  SpeakerDeleted = 9004,
  SpeakerForbidden = 9015,
  SpeakerRemoved = 9016,
  /** The signed-in user has no stand-in of his own yet. */
  NoOwnStandIn = 13005,
  /** The user hasn't talked with that actor yet. */
  NoActorSession = 26003,
  ActorTooBusy = 26010,
}

/** Nobody knows what the server did: it may have done all that it was asked for. */
const isLost = ({ code }: { code: number }) => code === FailureCode.NoAnswer || code === FailureCode.BadAnswer

/**
 * For a change: nobody knows whether it was made. Where it was asked for twice, a refusal of the second request doesn't
 * tell what became of the first: a post that was deleted in between can't be collected any more, but stays in the collection.
 */
export const isUnsure = (reply: { code: number; isOfRepeat?: boolean }) =>
  isLost(reply) || (reply.code !== 0 && reply.isOfRepeat === true)

/** The server has said nothing about what it was asked. The request wasn't sent, or is lost, or the server is in trouble. */
export const isUnanswered = (reply: { code: number }) =>
  reply.code === FailureCode.Offline || reply.code === FailureCode.ServerInTrouble || isLost(reply)
