// npm run gallery: every icon and widget on a page of its own, drawn again at each change of the code.
import { installPackages } from './setup.mjs'

installPackages()
const { createServer } = await import('vite')
const server = await createServer()
await server.listen()
console.log(`Gallery: http://localhost:${server.httpServer.address().port}/gallery/`)
