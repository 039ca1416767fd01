import { account } from '../model/account'

let ids = new Set<string>()
let isSameAccount = () => false

/**
 * By id, what the server has of the signed-in user of which it is known when he said it. He may say the same word twice
 * within seconds: none of these is the copy of another one whose reply was lost.
 */
export function knownCopies(): Set<string> {
  if (!isSameAccount()) {
    ids = new Set()
    isSameAccount = account.watch()
  }
  return ids
}
