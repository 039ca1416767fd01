import { expect, test } from 'vitest'
import { localeOf } from './device_voice'

test.each([
  ['zh-CN', 'zh-CN'],
  ['zh_CN', 'zh-CN'],
  ['zh_TW_#Hant', 'zh-TW'],
  ['zh-Hant-HK', 'zh-HK'],
  ['zh__#Hans', 'zh-Hans'],
  ['zh', 'zh'],
])('the phone’s %s is %s', (lang, locale) => {
  expect(localeOf({ lang } as SpeechSynthesisVoice)).toBe(locale)
})
