import { availableParallelism } from 'node:os'
import { readOptions } from './options.mjs'
import { finish, inBrowser, lint, step, tool, types } from './steps.mjs'

readOptions(`npm test  Runs all tests. It has no options.
  npm run check -- --help  tells how to test a part
  CHROMIUM=<path>          names the browser, where it isn't found`)

const workers = Math.ceil(availableParallelism() / 2)

await Promise.all([
  step('lint', lint),
  step('format', () => tool(['oxfmt', '--check', '.'])),
  step('types', types),
])
await Promise.all([
  step("the editor's types", () => tool(['scripts/editor.mjs'])),
  step('units', () => tool(['vitest', 'run', `--maxWorkers=${workers}`])),
  step('build', () => tool(['vite', 'build', '--mode', 'demo', '--logLevel', 'warn'])),
])
// Stories wait for answers and would starve beside the others, so they have the machine to themselves.
const few = `--workers=${Math.min(workers, 4)}`
await step('stories and tour', () => inBrowser([few]))
const mainRoads = [few, '--grep=@plain']
await step('main roads with plain servers', () => inBrowser(mainRoads, { KORVEL_PLAIN: '1' }))
await step('main roads on Android', () => inBrowser(mainRoads, { PHONE: 'android' }))
await step('main roads on an iPhone', () => inBrowser(mainRoads, { PHONE: 'ios' }))
finish()
