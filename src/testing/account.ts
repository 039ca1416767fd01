import { vi } from 'vitest'
import { installPhone } from '../channel/phone'
import { MemoryPhone } from '../host/memory/memory_phone'
import type { JsonMap } from '../model/json'
import { User } from '../model/user'
import { Network } from '../net/network'
import { BaseResponse } from '../net/response/base_response'
import { PreferenceData } from '../utils/preferences'
import { DatabaseManager } from '../cache/database_manager'
import './later_code'

/** For tests: a new phone in memory. */
export async function newPhone(): Promise<MemoryPhone> {
  await DatabaseManager.clean()
  const phone = new MemoryPhone()
  installPhone(phone)
  return phone
}

/** Signs whoever is there out and this person in. */
export async function signIn(id: string): Promise<User> {
  PreferenceData.cleanUserInfo()
  await DatabaseManager.clean()
  const user = User.of({ id, name: id, state: 1 })
  PreferenceData.saveUserInfo(user)
  PreferenceData.saveToken(`token of ${id}`)
  PreferenceData.loadLoginUser()
  await DatabaseManager.init(user)
  return user
}

/** Answers requests by their path: with data, with a failure, or by a function of the body. Gives what was asked. */
export function answerRequests(answers: Record<string, unknown>): { path: string; body: JsonMap }[] {
  const asked: { path: string; body: JsonMap }[] = []
  vi.spyOn(Network, 'request').mockImplementation(async (path, body = {}) => {
    asked.push({ path, body })
    const answer = answers[path]
    const data: unknown = typeof answer === 'function' ? await answer(body) : answer
    if (data instanceof BaseResponse) return data
    return data === undefined
      ? new BaseResponse(1001, `${path} isn't answered`)
      : new BaseResponse(0, '', data)
  })
  return asked
}
