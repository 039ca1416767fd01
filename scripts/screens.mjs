// npm run screens: takes the README's picture, docs/screens.png, from the running app.
import { installChromium, installPackages, root, run } from './setup.mjs'

installPackages()
installChromium()
process.chdir(root)
run('npx', 'vite', 'build', '--logLevel', 'warn')
const { createServer } = await import('vite')
const server = await createServer({
  logLevel: 'warn',
  server: { middlewareMode: true, ws: false, watch: null },
})
const { takeTour } = await server.ssrLoadModule('/e2e/tour.ts')
await takeTour('docs/screens.png')
process.exit()
