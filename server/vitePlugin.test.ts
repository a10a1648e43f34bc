import { resolve } from 'node:path'
import { isFileLoadingAllowed, normalizePath, resolveConfig } from 'vite'
import { expect, it } from 'vitest'
import { localBackend } from './vitePlugin'

it("keeps the database, the uploads and the keys from the development server's visitors", async () => {
  const config = await resolveConfig(
    { configFile: false, mode: 'production', plugins: [localBackend()] },
    'serve',
  )
  const files = [
    '.data/korvel.db',
    '.data/files/a.jpg',
    '.data/password.pem',
    'other.db-wal',
    '.env',
    'src/main.ts',
  ]
  expect(
    files.filter(file =>
      isFileLoadingAllowed({ ...config.environments.client, ...config }, normalizePath(resolve(file))),
    ),
  ).toEqual(['src/main.ts'])
})
