// Enumerations that travel as the member's name.

export enum Language {
  UnKnown = 'UnKnown',
  ZH = 'ZH',
  EN = 'EN',
  JA = 'JA',
}

export enum AISpeakerTrainJobState {
  UnKnown = 'UnKnown',
  WaitingAudios = 'WaitingAudios',
  ReadyToTrain = 'ReadyToTrain',
  PendingToTrain = 'PendingToTrain',
  Training = 'Training',
  TrainCompleted = 'TrainCompleted',
  TrainCompletedTimeout = 'TrainCompletedTimeout',
  TrainCompletedWithError = 'TrainCompletedWithError',
  Available = 'Available',
  Invalid = 'Invalid',
}

export enum AIActorChatType {
  UnKnown = 'UnKnown',
  NewSession = 'NewSession',
  Text = 'Text',
  Audio = 'Audio',
  Image = 'Image',
}

function memberNamed<E extends string>(members: Record<string, E>, name: string): E {
  return Object.values(members).find(member => member === name) ?? ('UnKnown' as E)
}

export const toLanguage = (name: string) => memberNamed<Language>(Language, name)
export const toAISpeakerTrainJobState = (name: string) =>
  memberNamed<AISpeakerTrainJobState>(AISpeakerTrainJobState, name)
export const toAIActorChatType = (name: string) => memberNamed<AIActorChatType>(AIActorChatType, name)
