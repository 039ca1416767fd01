// What a fresh machine lacks, installed before anything else runs. Needs nothing but Node.
import { spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = fileURLToPath(new URL('..', import.meta.url))

/** On Windows npm and npx are scripts, which only a shell can run. */
const inProject = { cwd: root, shell: process.platform === 'win32', encoding: 'utf8' }

/** Runs a command in the repository's folder with its output shown; a failure ends this process with its code. */
export function run(command, ...args) {
  const { status, error } = spawnSync(command, args, { ...inProject, stdio: 'inherit' })
  if (error) throw error
  if (status !== 0) process.exit(status ?? 1)
}

/** By itself npm waits for more than a minute before it says that there is no network. */
const shortWaits = ['--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=3000']
const unreachable = /\b(EAI_AGAIN|ENOTFOUND|ENETUNREACH|EHOSTUNREACH|ECONNREFUSED|ETIMEDOUT)\b/

/** The project's packages, installed again when the lock file is newer than what is installed. */
export function installPackages() {
  const lock = join(root, 'package-lock.json')
  const installed = join(root, 'node_modules', '.package-lock.json')
  if (existsSync(installed) && statSync(installed).mtimeMs >= statSync(lock).mtimeMs) return
  console.log('Installing packages …')
  // Building needs the development packages too, which npm leaves out where NODE_ENV is "production".
  // Its warnings are about a package that asks for a newer Node than it needs.
  const args = ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error', ...shortWaits]
  const { status, error, stderr } = spawnSync('npm', args, {
    ...inProject,
    stdio: ['inherit', 'inherit', 'pipe'],
  })
  if (error) throw error
  if (status === 0) return
  const isOffline = unreachable.test(stderr)
  console.error(isOffline ? 'The packages can’t be fetched. Connect to the network and try again.' : stderr)
  process.exit(status ?? 1)
}

const browserNames = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome']

/** Chromium's path, from the setting CHROMIUM or from PATH. */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  const folders = (process.env.PATH ?? '').split(delimiter)
  return browserNames.flatMap(name => folders.map(folder => join(folder, name))).find(isExecutable)
}

function isExecutable(path) {
  try {
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}

/** Tests need a browser: taken from the system's packages where that works without a question. */
export function installChromium() {
  if (findChromium()) return
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium from the system’s packages …')
    const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
    // Whatever fails: one source that can't be reached needn't matter, and the line below says what to do.
    spawnSync('apt-get', ['update', '-q'], options)
    spawnSync('apt-get', ['install', '-qy', '--no-install-recommends', 'chromium', 'fonts-noto-cjk'], options)
  }
  if (findChromium()) return
  console.error(
    'The tests need Chromium. Install it (Debian: apt install chromium), or name it in CHROMIUM=/path/to/chromium.',
  )
  process.exit(1)
}
