// All tests. The steps run side by side; the browser stories wait for the build that they open.
import { spawn } from 'node:child_process'
import { findChromium } from './chromium.mjs'

const steps = {
  lint: ['oxlint', '-c', 'oxlint.config.js'],
  format: ['oxfmt', '--check', '.'],
  types: ['vue-tsc', '--noEmit'],
  units: ['vitest', 'run'],
  build: ['vite', 'build', '--mode', 'demo', '--logLevel', 'warn'],
  sizes: ['node', 'scripts/sizes.mjs'],
  stories: ['playwright', 'test', '--config', 'e2e/playwright.config.ts'],
}

const results = {}

async function run(name) {
  const [program, ...parameters] = steps[name]
  const started = Date.now()
  const output = []
  const status = await new Promise(resolve => {
    const child = spawn(program, parameters, {
      env: {
        ...process.env,
        PATH: `node_modules/.bin:${process.env.PATH}`,
        NODE_OPTIONS: '--max-old-space-size=8192',
        CHROMIUM: chromium,
      },
    })
    child.stdout.on('data', data => output.push(data))
    child.stderr.on('data', data => output.push(data))
    child.on('close', resolve)
  })
  results[name] = status === 0
  const seconds = ((Date.now() - started) / 1000).toFixed(1)
  console.log(`\n${results[name] ? '✓' : '✗'} ${name} (${seconds} s)\n${Buffer.concat(output)}`)
  return results[name]
}

const chromium = findChromium()
await Promise.all([
  run('lint'),
  run('format'),
  run('types'),
  run('units'),
  run('build').then(async built => built && Promise.all([run('sizes'), run('stories')])),
])

const failed = Object.keys(steps).filter(name => !results[name])
console.log(`steps: ${Object.keys(steps).length - failed.length} passed, ${failed.length} failed`)
if (failed.length) console.log(`Failed: ${failed.join(', ')}`)
process.exit(failed.length ? 1 : 0)
