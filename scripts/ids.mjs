// The linter's rule for ids. Some have 19 digits, of which a number would lose the last ones.
const exact = {
  create: context => ({
    CallExpression({ callee, arguments: [value] }) {
      const { name } = value?.property ?? value ?? {}
      if (['Number', 'parseInt'].includes(callee.name) && /^id$|Id$/.test(name))
        context.report({ node: callee, message: `An id may have 19 digits: exactNumber(${name}).` })
    },
  }),
}

export default { meta: { name: 'ids' }, rules: { exact } }
