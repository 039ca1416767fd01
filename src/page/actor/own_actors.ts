import type { AIActor } from '../../model/ai_actor'
import { OwnChanges } from '../../utils/own_changes'

/** With the opening line as it was last written: `descAudio` follows once that has been spoken. */
export type EditedActor = AIActor & { audioDesc?: string }

export const actorChanges = new OwnChanges<EditedActor>()
