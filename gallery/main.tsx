import { render } from 'preact'
import { appNavigator } from '../src/navigation/navigator'
import { followPresses } from '../src/widget/shell/press_feedback'
import styles from './phone.module.css'

// Each page of the gallery is a module of its own in this folder, named in the address: /gallery/#icons
const pages = import.meta.glob<{ default: () => preact.JSX.Element }>('./*_page.tsx')
const names = Object.keys(pages).map(path => path.slice(2, -'_page.tsx'.length))
const name = location.hash.slice(1)

const Contents = () => (
  <nav class={styles.contents}>
    {names.map(page => (
      <a key={page} href={`#${page}`}>
        {page.replaceAll('_', ' ')}
      </a>
    ))}
  </nav>
)

const Bar = () => (
  <header class={styles.bar}>
    <a href="#">gallery</a>
    {name.replaceAll('_', ' ')}
    <button onClick={() => appNavigator.back()}>back button</button>
  </header>
)

followPresses()
// A page sets up its own phone, account and screens, so the next one begins afresh.
addEventListener('hashchange', () => location.reload())
const Page = (await pages[`./${name}_page.tsx`]?.())?.default
render(
  Page ? (
    <>
      <Bar />
      <Page />
    </>
  ) : (
    <Contents />
  ),
  document.getElementById('gallery')!,
)
