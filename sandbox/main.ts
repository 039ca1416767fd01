// The sandbox as a process: PORT (default 8080), DATA (default data), SANDBOX_CONTROLS=1, --fresh, --log.
import { Obstacle, placeIn } from '../scripts/place.mjs'
import { startSandbox } from './server'

try {
  const sandbox = await startSandbox({
    ...placeIn(process.env),
    fresh: process.argv.includes('--fresh'),
    log: process.argv.includes('--log'),
    // Where `npx vite` shows the app while it is being changed.
    buildToolPort: () => 5173,
    controls: process.env.SANDBOX_CONTROLS === '1',
    appFolder: 'dist/app',
  })
  const stop = () =>
    void sandbox
      .close()
      .catch(error => console.error(`The last changes aren’t saved: ${String(error)}`))
      .finally(() => process.exit())
  process.on('SIGINT', stop).on('SIGTERM', stop)
  console.log(`
  zelmar: http://localhost:${sandbox.port}

  Sign in with the code 123456 and any e-mail address in .com, or any phone number of 11 digits.
  A second person: http://127.0.0.1:${sandbox.port}
  Codes to scan: http://localhost:${sandbox.port}/codes
`)
} catch (error) {
  console.error(error instanceof Obstacle ? error.message : error)
  process.exit(1)
}
