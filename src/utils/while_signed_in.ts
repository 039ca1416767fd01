import { account } from '../model/account'

/** Does one part of some work, and goes on only as long as nobody has signed in or out. */
export type Step = <Result>(part: () => Result | Promise<Result>) => Promise<Result>

/**
 * Does work for the signed-in user that has to wait now and then. As soon as somebody signs in or out it ends, quietly
 * and with no result: whatever was waited for belongs to nobody any more.
 */
export async function whileSignedIn<Result>(
  work: (step: Step) => Promise<Result>,
  isCurrent = account.watch(),
): Promise<Result | undefined> {
  const check = () => {
    if (!isCurrent()) throw new Error('Somebody has signed in or out')
  }
  const step: Step = async part => {
    check()
    const result = await part()
    check()
    return result
  }
  try {
    return await work(step)
  } catch (error) {
    // A sign-out also closes the database under whatever is at work.
    if (isCurrent()) throw error
    return undefined
  }
}
