// All tests. The stories wait for answers and would starve beside the others, so they have the machine to themselves.
import { availableParallelism } from 'node:os'
import { finish, inBrowser, lint, step, tool, types } from './steps.mjs'

const workers = Math.ceil(availableParallelism() / 2)

await Promise.all([
  step('lint', lint),
  step('format', () => tool(['oxfmt', '--check', '.'])),
  step('types', types),
])
await Promise.all([
  step('units', () => tool(['vitest', 'run', `--maxWorkers=${workers}`])),
  step('build', () => tool(['vite', 'build', '--mode', 'demo', '--logLevel', 'warn'])),
])
await step('stories and tour', () => inBrowser([`--workers=${Math.min(workers, 4)}`]))
finish()
