import type { AISpeaker } from '../../../model/ai_speaker'
import { Language } from '../../../model/enum/named_enums'
import { graphemesOf } from '../../../model/graphemes'

/** What a voice must have been given before it can be made. */
export interface Requirements {
  /** So many of the first sentences need a clip. */
  clips: number
  /** Distinct characters in all clips of a Chinese voice. */
  characters: number
  tooFewClips: (count: number) => string
  /** What to do about too few characters. */
  advice: string
  /** Whether the sentences beyond those count: their lack is pointed out, and more can be asked for. */
  takesMore: boolean
}

export const oneClip: Requirements = {
  clips: 1,
  characters: 5,
  tooFewClips: () => '您还没有上传单人说话语音。',
  advice: '请尝试上传识别内容更多字数的语音',
  takesMore: false,
}

export const tenClips: Requirements = {
  clips: 10,
  characters: 100,
  tooFewClips: count => `共上传了${count}条语音，数量少于10条`,
  advice: '请再上传一些其它内容的语音',
  takesMore: true,
}

export const clipsOf = ({ audioResourceList }: AISpeaker) =>
  audioResourceList.flatMap(({ audio }) => audio ?? [])

/** Spaces and punctuation count like any other character. */
export const countAsrContent = (speaker: AISpeaker) =>
  new Set(clipsOf(speaker).flatMap(({ text }) => graphemesOf(text))).size

export const hasFirstClips = ({ audioResourceList: lines }: AISpeaker, { clips }: Requirements) =>
  lines.length > 0 && lines.slice(0, clips).every(({ audio }) => audio)

export type Choice = 'upload' | 'start' | 'more' | 'later'

export interface Checklist {
  errorTip: string
  warningTip: string
  choices: Choice[]
  /** Why a start is refused, if it is. */
  refusal: string
}

/** `mostSentences` is the server's limit. */
export function checklistOf(speaker: AISpeaker, needs: Requirements, mostSentences: number): Checklist {
  const sentences = speaker.audioResourceList.length
  const uploaded = clipsOf(speaker).length
  const characters = countAsrContent(speaker)
  const isShort = speaker.language === Language.ZH && characters < needs.characters
  const recognised = `语音共识别出${characters}个字`

  let [errorTip, warningTip] = ['', '']
  if (uploaded < needs.clips) errorTip = needs.tooFewClips(uploaded)
  else if (isShort) errorTip = `${recognised}，字数偏少`
  else if (needs.takesMore && uploaded < sentences)
    warningTip = `已上传${uploaded}条语音，还有${sentences - uploaded}条待上传`

  const more: Choice[] = needs.takesMore && sentences < mostSentences ? ['more'] : []
  return {
    errorTip,
    warningTip,
    choices: hasFirstClips(speaker, needs) ? ['start', ...more, 'later'] : ['upload'],
    refusal: isShort ? `${recognised}，总字数少于${needs.characters}字\n${needs.advice}` : '',
  }
}
