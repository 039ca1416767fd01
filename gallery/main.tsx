import { render } from 'preact'
import { followPresses } from '../src/widget/press_feedback'

// Each page of the gallery is a module of its own in this folder, named in the address: /gallery/#icons
const pages = import.meta.glob<{ default: () => preact.JSX.Element }>('./*_page.tsx')

async function show() {
  const name = location.hash.slice(1)
  const load = pages[`./${name}_page.tsx`]
  const Page = load && (await load()).default
  render(
    <>
      <nav>
        {Object.keys(pages).map(path => {
          const page = path.slice(2, -'_page.tsx'.length)
          return <a href={`#${page}`}>{page} </a>
        })}
      </nav>
      {Page && <Page />}
    </>,
    document.getElementById('gallery')!,
  )
}

followPresses()
addEventListener('hashchange', () => void show())
void show()
