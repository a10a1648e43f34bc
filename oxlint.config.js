/**
 * Sets the linter's rules: two categories count as errors everywhere, single rules are switched
 * off, and overrides adjust the rest by folder. The project's own rules come from the scripts
 * under `jsPlugins`. This entry bans just the named import `storage`; other imports from that
 * module stay allowed.
 */
const untypedStorage = {
  name: '@/device/storage',
  importNames: ['storage'],
  message: "Declare the key with its type: stored<Value>('key').",
}

export default {
  plugins: ['typescript', 'import', 'vue', 'unicorn', 'promise'],
  jsPlugins: ['./scripts/imports.mjs', './scripts/pageTables.mjs', './scripts/ids.mjs'],
  categories: { correctness: 'error', suspicious: 'error' },
  ignorePatterns: ['dist'],
  rules: {
    'folders/no-re-export-file': 'error',
    'import/no-cycle': 'error',
    'import/no-unassigned-import': 'off',
    'unicorn/no-array-sort': 'off',
    'unicorn/consistent-function-scoping': 'off',
    'promise/no-callback-in-promise': 'off',
    'no-shadow': 'off',
    'no-underscore-dangle': 'off',
    'typescript/no-floating-promises': 'off',
  },
  overrides: [
    {
      files: ['e2e/**'],
      rules: {
        'no-empty-pattern': 'off', // Playwright's fixtures without needs
        'unicorn/no-array-fill-with-reference-type': 'off', // a phone's `fill` is no array's
      },
    },
    {
      files: ['src/**'],
      rules: {
        'folders/direction': 'error',
        'ids/exact': 'error',
        'no-restricted-imports': ['error', { paths: [untypedStorage] }],
      },
    },
    { files: ['src/areas/**/pages.ts'], rules: { 'pages/table': 'error' } },
    {
      files: ['**/*.test.ts', '**/testing.ts', 'src/testing/**'],
      rules: { 'no-restricted-imports': 'off', 'ids/exact': 'off' },
    },
  ],
}
