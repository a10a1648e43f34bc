// Editors use another compiler than the type check, and it alone reports some errors, such as types that contain
// themselves. It gets the type check's settings, and components as that has translated them, but reports on none.
import ts from 'typescript'

const { options, fileNames } = ts.getParsedCommandLineOfConfigFile('.cache/types/tsconfig.json', {}, ts.sys)
const program = ts.createProgram(fileNames, options)
const errors = fileNames
  .filter(file => !file.includes('/.cache/'))
  .flatMap(file => program.getSemanticDiagnostics(program.getSourceFile(file)))
console.log(ts.formatDiagnostics(errors, ts.createCompilerHost(options)))
process.exitCode = errors.length ? 1 : 0
