import { render } from 'preact'

render(<main>zelmar</main>, document.getElementById('app')!)
