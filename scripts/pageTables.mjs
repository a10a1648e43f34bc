// The linter's rule for each `pages.ts`. Its mistakes would otherwise show only elsewhere, as pages that can't be opened.
import { posix, relative, sep } from 'node:path'

const table = {
  create(context) {
    const folder = posix.dirname(relative('src/areas', context.filename).replaceAll(sep, '/'))
    return {
      CallExpression({ callee, arguments: [root] }) {
        if (callee.name === 'definePages' && root?.value !== `/${folder}`)
          context.report({
            node: root ?? callee,
            message: `The pages of this folder begin with "/${folder}".`,
          })
      },
      Program(program) {
        if (!program.body.some(({ type }) => type === 'TSModuleDeclaration'))
          context.report({
            node: program.body[0],
            message:
              'Declare the addresses too, or no page can open these: copy the last lines of another pages.ts.',
          })
      },
    }
  },
}

export default { meta: { name: 'pages' }, rules: { table } }
