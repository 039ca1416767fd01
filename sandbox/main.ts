// The sandbox as a process: PORT (default 8080), DATA (default data), SANDBOX_CONTROLS=1, --fresh.
import { startSandbox } from './server'

const { PORT = '8080', DATA = 'data', SANDBOX_CONTROLS } = process.env

try {
  const sandbox = await startSandbox({
    port: Number(PORT),
    dataFolder: DATA,
    fresh: process.argv.includes('--fresh'),
    // Where `npx vite` shows the app while it is being changed.
    buildToolPort: () => 5173,
    controls: SANDBOX_CONTROLS === '1',
    appFolder: 'dist/app',
  })
  const stop = () => void sandbox.close().then(() => process.exit())
  process.on('SIGINT', stop).on('SIGTERM', stop)
  console.log(`
  zelmar: http://localhost:${sandbox.port}

  Sign in with the code 123456 and any e-mail address in .com, or any phone number of 11 digits.
  A second person: http://127.0.0.1:${sandbox.port}
  Codes to scan: http://localhost:${sandbox.port}/codes
`)
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
  console.error(`Port ${PORT} is taken. Choose another one: PORT=8081 npm start`)
  process.exitCode = 1
}
