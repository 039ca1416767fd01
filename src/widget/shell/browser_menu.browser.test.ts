import { expect, test } from 'vitest'
import { keepBrowserMenuAway } from './browser_menu'
import '../styles.css'

test('the browser’s menu opens only in fields and on links', () => {
  keepBrowserMenuAway()
  document.body.innerHTML = '<img><button><b></b></button><textarea></textarea><a href="/"><b></b></a>'
  const opens = (selector: string) =>
    document
      .querySelector(selector)!
      .dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }))
  expect(['img', 'button b', 'textarea', 'a b'].map(opens)).toEqual([false, false, true, true])
})
