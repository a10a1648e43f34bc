import { parseArgs } from 'node:util'

/** What a command was called with. `--help` prints its usage, and so does an option that it doesn't have. */
export function readOptions(usage, { options, ...settings } = {}) {
  try {
    const help = { type: 'boolean' }
    const { values, positionals } = parseArgs({ ...settings, options: { ...options, help } })
    if (!values.help) return { values, positionals }
  } catch ({ message }) {
    console.error(`${message}\n`)
    process.exitCode = 2
  }
  console.log(usage)
  process.exit()
}
