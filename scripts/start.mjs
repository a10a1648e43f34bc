import { rmSync } from 'node:fs'
import { createServer } from 'vite'
import { readOptions } from './options.mjs'

const usage = `npm start [-- <options>]  Starts the app with its local back-end and demo data.
  --fresh      forgets what users did before
  --port 5200  takes this port, and no other
  --server api/4s=http://localhost:8080/
               asks this server in place of the back-end for all that begins so; may stand several times`

const {
  fresh,
  port,
  server: others,
} = readOptions(usage, {
  options: {
    fresh: { type: 'boolean' },
    port: { type: 'string' },
    server: { type: 'string', multiple: true },
  },
}).values

process.env.KORVEL_DATA ??= '.data/korvel.db'
if (others) process.env.KORVEL_SERVERS = others.join(' ')
if (fresh) {
  for (const path of [process.env.KORVEL_DATA, '.data/files']) rmSync(path, { recursive: true, force: true })
}

const server = await createServer({ server: port ? { port: Number(port), strictPort: true } : {} })
await server.listen()

// Makes all demo data now, before users change records on which the demo data of other collections depend.
await server.ssrLoadModule('/server/app.ts')
const { seedAll } = await server.ssrLoadModule('/server/core/database.ts')
try {
  seedAll()
} catch (error) {
  console.error(error)
  console.error('\nThe data may be too old for this version. Start without it: npm start -- --fresh')
  process.exit(1)
}

const { welcome } = await server.ssrLoadModule('/server/core/welcome.ts')
console.log(welcome(server.resolvedUrls.local[0]))
