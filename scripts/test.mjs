// npm test: types, lint and format, then every test. `npm test -- <name>` runs only the tests whose file name holds <name>.
import { installChromium, installPackages, run } from './setup.mjs'

const filter = process.argv.slice(2)
installPackages()
installChromium()
if (!filter.length) {
  run('npx', 'tsc')
  run('npx', 'oxlint', '--type-aware')
  run('npx', 'oxfmt', '--check')
}
// The tests in e2e/ open the built app.
run('npx', 'vite', 'build', '--logLevel', 'warn')
run('npx', 'vitest', 'run', ...filter)
