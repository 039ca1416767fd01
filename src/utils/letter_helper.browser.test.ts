import { expect, test } from 'vitest'
import { LetterHelper } from './letter_helper'

// In Chromium: its order of characters is what the letters come from.
test.each([
  ['a', '安阿艾'],
  ['b', '白毕卞'],
  ['c', '蔡陈崔'],
  ['d', '邓丁董'],
  ['e', '鄂额'],
  ['f', '方冯付'],
  ['g', '高葛龚'],
  ['h', '韩何黄'],
  ['j', '纪贾金'],
  ['k', '康孔邝'],
  ['l', '李刘鲁罗'],
  ['m', '马孟莫'],
  ['n', '倪聂牛'],
  ['o', '欧'],
  ['p', '潘彭朴'],
  ['q', '齐钱覃仇'],
  ['r', '任荣阮'],
  ['s', '沙沈苏'],
  ['t', '谭唐他'],
  ['w', '万汪吴'],
  ['x', '奚夏许'],
  ['y', '严杨于'],
  ['z', '曾翟张左'],
  ['#', '1😀é兙（'],
])('names are found under %s', (letter, characters) => {
  for (const character of characters)
    expect([character, LetterHelper.firstLetter(`${character}三`)]).toEqual([character, letter])
})

test('a Latin letter stands as it is, and nothing is filed under #', () => {
  expect(['alice', 'Bob', ''].map(name => LetterHelper.firstLetter(name))).toEqual(['a', 'B', '#'])
})
