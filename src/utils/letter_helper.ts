/**
 * The first character of each letter in the order of pinyin, which every browser knows; after the last one come
 * those without a known sound. There is none for I, U and V.
 */
const firstCharacters = Array.from('吖丷嚓咑妸发旮哈丌咔垃呣拏喔妑七呥仨他屲夕丫帀兙')
const letters = 'abcdefghjklmnopqrstwxyz#'

/**
 * At first those that are read otherwise than usual where they begin a name. Whatever has been looked up joins them:
 * comparing is slow, and thousands of names begin with the same few characters.
 */
const knownLetters = new Map([
  ['曾', 'z'],
  ['翟', 'z'],
  ['覃', 'q'],
  ['仇', 'q'],
])

let inPinyinOrder: ((a: string, b: string) => number) | undefined

function letterOfCharacter(character: string): string {
  const compare = (inPinyinOrder ??= new Intl.Collator('zh-u-co-pinyin').compare)
  return letters[firstCharacters.findLastIndex(first => compare(first, character) <= 0)] ?? '#'
}

/** Files names under a letter of an alphabetical index. */
export const LetterHelper = {
  isLetter: (text: string): boolean => /[a-zA-Z]/.test(text),

  /** The name's first Latin letter as it stands, the first one of its pinyin, or "#". */
  firstLetter(name: string): string {
    const [character = ''] = name
    if (LetterHelper.isLetter(character)) return character
    if (!/\p{Script=Han}/u.test(character)) return '#'
    if (!knownLetters.has(character)) knownLetters.set(character, letterOfCharacter(character))
    return knownLetters.get(character)!
  },
}
