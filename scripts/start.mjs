// Starts the app with its local back-end and demo data. `--fresh` forgets what users did before.
import { rmSync } from 'node:fs'
import { createServer } from 'vite'

process.env.KORVEL_DATA ??= '.data/korvel.db'
if (process.argv.includes('--fresh')) {
  for (const path of [process.env.KORVEL_DATA, '.data/files']) rmSync(path, { recursive: true, force: true })
}

const server = await createServer()
await server.listen()
server.printUrls()
const { welcome } = await server.ssrLoadModule('/server/core/welcome.ts')
console.log(welcome(server.resolvedUrls.local[0]))
