import type { AISpeaker } from '../../../model/ai_speaker'
import { AISpeakerTrainJobState } from '../../../model/enum/named_enums'
import { configuration } from '../../../utils/configuration'

/** How a voice that can't speak yet shows its state, and what a tap on that tells. */
interface TrainingStateLook {
  label: string
  tone: 'lime' | 'yellow' | 'red'
  tip?: (speaker: AISpeaker) => string
  /** The training begins again when the tip has been closed. */
  restarts?: boolean
}

/** What the other tips promise, for a server that names no wait. */
const usualMinutes = 5

export function waitingTime(minutes: unknown): string {
  if (typeof minutes !== 'number') return waitingTime(usualMinutes)
  return minutes > 60 ? `${Math.floor(minutes / 60)}小时` : `${minutes}分钟`
}

const whatToTry = `请尝试重新生成。如多次失败请尝试替换音频文件再重试。如有其他问题请在好友列表找到「${configuration.feedbackContactName}」向我们反馈。`

export const trainingStates: Record<AISpeakerTrainJobState, TrainingStateLook | undefined> = {
  [AISpeakerTrainJobState.Available]: undefined,
  [AISpeakerTrainJobState.UnKnown]: { label: '未知状态', tone: 'red' },
  [AISpeakerTrainJobState.WaitingAudios]: { label: '上传语音', tone: 'lime' },
  [AISpeakerTrainJobState.ReadyToTrain]: {
    label: '准备中',
    tone: 'lime',
    tip: () => '已进入前期准备阶段，预计5分钟左右生成，请耐心等待。',
  },
  [AISpeakerTrainJobState.PendingToTrain]: {
    label: '正在排队',
    tone: 'yellow',
    tip: ({ trainInfo }) =>
      `当前使用人数过多，正在排队生成你的专属AI语音机器人，预计还需等待${waitingTime(trainInfo.waitingMinutes)}左右，具体生成时间以实际情况为准，请耐心等待。`,
  },
  [AISpeakerTrainJobState.Training]: {
    label: '正在生成',
    tone: 'lime',
    tip: () => '正在生成你的专属AI语音机器人，预计5分钟左右生成，请耐心等待。',
  },
  [AISpeakerTrainJobState.TrainCompleted]: {
    label: '生成完毕',
    tone: 'yellow',
    tip: () => '你的专属AI机语音器人已生成，可以开始使用了。',
  },
  [AISpeakerTrainJobState.TrainCompletedTimeout]: {
    label: '生成超时',
    tone: 'yellow',
    tip: () => `你的专属AI语音机器人生成超时，${whatToTry}`,
    restarts: true,
  },
  [AISpeakerTrainJobState.TrainCompletedWithError]: {
    label: '生成失败',
    tone: 'yellow',
    tip: () => `你的专属AI语音机器人在生成过程中出现异常，${whatToTry}`,
    restarts: true,
  },
  [AISpeakerTrainJobState.Invalid]: { label: '不可用', tone: 'yellow' },
}
