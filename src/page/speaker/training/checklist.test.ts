import { expect, test } from 'vitest'
import { AISpeaker, AudioResource } from '../../../model/ai_speaker'
import { Audio } from '../../../model/audio'
import { checklistOf, oneClip, tenClips } from './checklist'

/** An empty text stands for a sentence without a clip. */
const voice = (texts: string[], language = 'ZH') =>
  AISpeaker.of({
    language,
    audioResourceList: texts.map(editContent =>
      AudioResource.of({ audio: editContent ? Audio.of({ editContent, asrContent: '误听' }) : undefined }),
    ),
  })

/** Ten texts of ten characters, all different. */
const ten = Array.from({ length: 10 }, (_, line) =>
  String.fromCodePoint(...Array.from({ length: 10 }, (__, at) => 0x4e00 + 10 * line + at)),
)
const clean = { errorTip: '', warningTip: '', refusal: '' }

test.each([
  ['no clip', voice(['', '']), { errorTip: '您还没有上传单人说话语音。', choices: ['upload'] }],
  ['no sentence', voice([]), { choices: ['upload'] }],
  [
    'four distinct characters',
    voice(['你好，你好。']),
    {
      errorTip: '语音共识别出4个字，字数偏少',
      choices: ['start', 'later'],
      refusal: '语音共识别出4个字，总字数少于5字\n请尝试上传识别内容更多字数的语音',
    },
  ],
  ['an emoji of several code points', voice(['👨‍👩‍👧你好']), { errorTip: '语音共识别出3个字，字数偏少' }],
  ['five', voice(['你好，我好。', '']), { ...clean, choices: ['start', 'later'] }],
  ['few in English', voice(['Hi'], 'EN'), clean],
])('the checklist of one clip: %s', (_, speaker, checklist) => {
  expect(checklistOf(speaker, oneClip, 50)).toMatchObject(checklist)
})

test.each([
  ['all there', voice(ten), { ...clean, choices: ['start', 'more', 'later'] }],
  ['99 characters', voice(ten.with(0, ten[0]!.slice(1))), { errorTip: '语音共识别出99个字，字数偏少' }],
  [
    'ten clips after a gap',
    voice(['', ...ten]),
    { errorTip: '', warningTip: '已上传10条语音，还有1条待上传', choices: ['upload'] },
  ],
  [
    'fewer sentences than ten',
    voice(['a', 'b'], 'JA'),
    { errorTip: '共上传了2条语音，数量少于10条', choices: ['start', 'more', 'later'], refusal: '' },
  ],
  ['as many sentences as the server takes', voice([...ten, ...ten]), { choices: ['start', 'later'] }],
])('the checklist of ten clips: %s', (_, speaker, checklist) => {
  expect(checklistOf(speaker, tenClips, 20)).toMatchObject(checklist)
})
