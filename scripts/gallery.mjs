// npm run gallery: every icon and widget on a page of its own, drawn again at each change of the code.
import { installPackages, root } from './setup.mjs'

installPackages()
process.chdir(root)
const { createServer, runnerImport } = await import('vite')
// Some show what a server has: the gallery has a sandbox of its own, which ends with it.
const { module } = await runnerImport('./sandbox/server.ts')
let server
const port = () => server.httpServer.address().port
process.env.VITE_SERVER = (await module.startSandbox({ controls: true, buildToolPort: port })).url
server = await createServer()
await server.listen()
console.log(`Gallery: http://localhost:${port()}/gallery/`)
