import { beforeEach, expect, test } from 'vitest'
import { eventBus } from '../eventbus/event_bus'
import { PushConnectedEvent } from '../eventbus/events'
import { HttpApi } from '../net/http_api'
import { HttpErrorResponse } from '../net/network'
import { BaseResponse } from '../net/response/base_response'
import { answerRequests, newPhone, signIn } from '../testing/account'
import { delivered } from '../testing/delivery'
import { hearMessages } from '../testing/messages'
import { startScreen } from '../testing/screens'
import { PageState } from './page_state'

class TestState extends PageState {
  answers: string[] = []
  ask = (mediaId: string) =>
    this.learn(HttpApi.getMediaShareUrl, { mediaId }, ({ url }) => this.answers.push(url))
}

const path = '/media/media_share_url'
let answers: Record<string, unknown>
let asked: unknown[]
let said: string[]
let screen: TestState

beforeEach(async () => {
  await newPhone()
  await signIn('me')
  said = hearMessages()
  answers = { [path]: HttpErrorResponse.unexpected }
  asked = answerRequests(answers)
  screen = startScreen(new TestState(), undefined)
})

async function comeBack(answer: unknown) {
  answers[path] = answer
  eventBus.fire(new PushConnectedEvent())
  await delivered()
}

test('what a screen wants to know is asked for until it is answered, and the user hears each reason once', async () => {
  await screen.ask('a')
  await comeBack(HttpErrorResponse.unexpected)
  const trouble = new BaseResponse(5000, '服务器开小差了')
  await comeBack(trouble)
  await comeBack(trouble)
  await comeBack({ url: 'a' })
  await comeBack({ url: 'too late' })
  expect([screen.answers, asked.length]).toEqual([['a'], 5])
  expect(said).toEqual([HttpErrorResponse.unexpected.msg])
})

test('a later question takes the place of the one before, and none outlives its screen', async () => {
  await screen.ask('a')
  answers[path] = ({ mediaId }: { mediaId: string }) => ({ url: mediaId })
  await screen.ask('b')
  await comeBack(answers[path])
  expect([screen.answers, asked.length]).toEqual([['b'], 2])
  answers[path] = HttpErrorResponse.unexpected
  await screen.ask('c')
  screen.end()
  await comeBack({ url: 'c' })
  expect([screen.answers, asked.length]).toEqual([['b'], 3])
})
