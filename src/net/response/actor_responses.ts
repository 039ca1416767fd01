import { AIActor, AIActorChat, AIActorSession, UserAIActorSession } from '../../model/ai_actor'
import { listOf, required, text } from '../../model/json'
import { ids, many, one, view } from './view'

export class GetActorTagsResponse extends view({ tags: listOf(text()) }) {}
export class GetAIActorResponse extends view({ actor: one(AIActor) }) {}
export class GetAIActorsListResponse extends view({ actors: many(AIActor) }) {}
export class GetHeadAIActorsListResponse extends view({
  actors: many(AIActor),
  sessions: many(UserAIActorSession),
}) {}

/** With the id of the job that speaks the opening line. */
const savedActor = { actor: one(AIActor), ttsCloneRequestId: text() }
export class AddAIActorResponse extends view(savedActor) {}
export class UpdateAIActorResponse extends view(savedActor) {}

export class GetActorSessionResponse extends view({ session: one(AIActorSession) }) {}
export class UserAIActorSessionsResponse extends view({ sessions: many(UserAIActorSession) }) {}

export class GetAIActorChatsResponse extends view({ chats: many(AIActorChat) }) {}
export class GetPreviousAIActorChatsResponse extends view({
  chats: many(AIActorChat),
  /** The earlier chats with the actor, where paging goes on. */
  latestSessionIds: ids,
}) {}
export class AddAIActorChatResponse extends view({ chat: one(AIActorChat), requestId: required(text()) }) {}
