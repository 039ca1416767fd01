import { OwnChanges } from '../../answers/own_changes'
import type { AIActor } from '../../model/ai_actor'

/** With the opening line as it was last written: `descAudio` follows once that has been spoken. */
export type EditedActor = AIActor & { audioDesc?: string }

export const actorChanges = new OwnChanges<EditedActor>()
