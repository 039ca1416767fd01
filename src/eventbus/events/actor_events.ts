import type { AIActorAvatarResult, AIActorSessionChatImageResult } from '../../model/job_result'

export class AIActorAvatarResultEvent {
  constructor(readonly result: AIActorAvatarResult) {}
}

export class AIActorSessionChatImageResultEvent {
  constructor(readonly result: AIActorSessionChatImageResult) {}
}

export class NewAIActorChatEvent {}

/** An actor was created or edited. */
export class AIActorChangeEvent {}
