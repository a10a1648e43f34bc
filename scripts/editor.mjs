// Editors use another compiler than the type check. It alone reports types that contain themselves; when the table of
// addresses does, then on every page. The example page stands for all: checking them takes minutes.
import { resolve } from 'node:path'
import ts from 'typescript'

const file = resolve('src/areas/serviceStation/myFeedback/pages.ts')
// The type check has left its settings, and each component as TypeScript.
const { options } = ts.getParsedCommandLineOfConfigFile('.cache/types/tsconfig.json', {}, ts.sys)
const program = ts.createProgram([file], options)
const errors = program.getSemanticDiagnostics(program.getSourceFile(file))
console.log(ts.formatDiagnostics(errors, ts.createCompilerHost(options)))
process.exitCode = errors.length ? 1 : 0
