import type { User } from '../../model/user'
import { LetterHelper } from '../../utils/letter_helper'

export enum FriendDataType {
  Letter,
  User,
}

/** One row of a list of people. */
export type FriendData =
  | { type: FriendDataType.Letter; data: string }
  | { type: FriendDataType.User; data: User }

export interface RowHeights {
  letterItemHeight: number
  contactItemHeight: number
}

export const pageHeights: RowHeights = { letterItemHeight: 40, contactItemHeight: 60 }

const letterOrder = Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ#')

/** People under their initials, filed and sorted once. Offsets count from the first row's upper edge. */
export class LetterRows {
  readonly rows: FriendData[] = []
  readonly letters: string[]
  readonly #counts = new Map<string, number>()

  constructor(users: readonly User[]) {
    const byLetter = new Map<string, { user: User; name: string }[]>(letterOrder.map(letter => [letter, []]))
    for (const user of users) {
      const name = user.displayName
      byLetter.get(LetterHelper.firstLetter(name).toUpperCase())!.push({ user, name })
    }
    for (const [letter, named] of byLetter) {
      if (!named.length) continue
      // By code units, not by sound: Latin names come before Chinese ones.
      named.sort((a, b) => Number(a.name > b.name) - Number(a.name < b.name))
      this.#counts.set(letter, named.length)
      this.rows.push({ type: FriendDataType.Letter, data: letter })
      for (const { user } of named) this.rows.push({ type: FriendDataType.User, data: user })
    }
    this.letters = [...this.#counts.keys()]
  }

  offsetOf(letter: string, heights: RowHeights): number | undefined {
    return this.#sections(heights).find(section => section.letter === letter)?.top
  }

  /** The letter of the row at that offset, its lower edge included; "" above and below the rows. */
  letterAt(offset: number, heights: RowHeights): string {
    return offset < 0 ? '' : (this.#sections(heights).find(({ bottom }) => offset <= bottom)?.letter ?? '')
  }

  #sections({ letterItemHeight, contactItemHeight }: RowHeights) {
    let bottom = 0
    return Array.from(this.#counts, ([letter, count]) => {
      const top = bottom
      bottom += letterItemHeight + count * contactItemHeight
      return { letter, top, bottom }
    })
  }
}
