// Checks the types with the compiler of editors, which alone reports some errors, such as types that contain themselves. It
// gets the settings and the translated components of the type check, and reports errors in other files only.
import ts from 'typescript'

const { options, fileNames } = ts.getParsedCommandLineOfConfigFile('.cache/types/tsconfig.json', {}, ts.sys)
const program = ts.createProgram(fileNames, options)
const errors = fileNames
  .filter(file => !file.includes('/.cache/'))
  .flatMap(file => program.getSemanticDiagnostics(program.getSourceFile(file)))
console.log(ts.formatDiagnostics(errors, ts.createCompilerHost(options)))
process.exitCode = errors.length ? 1 : 0
