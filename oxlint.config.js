/** From the top down: each folder of src/ uses only those below it. */
const layers = [
  ['app', 'router', 'gallery'],
  ['areas'],
  ['features'],
  ['kit'],
  ['services'],
  ['request'],
  ['store'],
  ['api'],
  ['utils', 'locale', 'config'],
  ['device'],
  ['runtime'],
]
const order = layers.map(folders => folders.join(', ')).join(' → ')

const areas = [
  'pages',
  'marketing',
  'serviceStation',
  'digitalMarketing',
  'gcustomer',
  'tenantMarketing',
  'svcdesk',
  'office',
  'service',
  'futureMade',
]

/** Relative paths lead down only, so what a file takes from elsewhere shows by its "@/". */
const restrict = (files, allowed, message) => ({
  files: [`src/${files}/**`],
  rules: { 'no-restricted-imports': ['error', { patterns: [{ group: ['../**', ...allowed], message }] }] },
})

export default {
  plugins: ['typescript', 'import', 'vue', 'unicorn', 'promise'],
  categories: { correctness: 'error', suspicious: 'error' },
  ignorePatterns: ['dist'],
  rules: {
    'import/no-cycle': 'error',
    'import/no-unassigned-import': 'off',
    'unicorn/no-array-sort': 'off',
    'unicorn/consistent-function-scoping': 'off',
    'no-shadow': 'off',
    'no-underscore-dangle': 'off',
    'typescript/no-floating-promises': 'off',
  },
  overrides: [
    { files: ['e2e/**'], rules: { 'no-empty-pattern': 'off' } }, // Playwright's fixtures without needs
    ...layers.slice(2).flatMap((folders, index) => {
      const below = layers.slice(index + 2).flat()
      const allowed = ['testing', ...below].flatMap(name => [`!@/${name}`, `!@/${name}/**`])
      const message = `Imports go one way: ${order}. What both sides need belongs in the lower folder.`
      return folders.map(folder => restrict(folder, ['@/*', '@/*/**', ...allowed], message))
    }),
    ...areas.map(area =>
      restrict(
        `areas/${area}`,
        ['@/router/**', '@/areas/*/**', `!@/areas/${area}/**`, '!@/areas/*/index'],
        "An area opens another one's pages by address, or uses what its index.ts exports.",
      ),
    ),
    { files: ['src/kit/**/*.test.ts'], rules: { 'no-restricted-imports': 'off' } },
  ],
}
