import { existsSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { run, runScript } from './setup/commands.mjs'
import { ROOT } from './setup/folders.mjs'
import { ensureSqlite } from './setup/npm-packages.mjs'

// `--quick` leaves out what needs the built application: the speech engines and the journeys.
const isQuick = process.argv.includes('--quick')
// Whoever names tests wants only those. The rest goes to vitest as it stands, such as `tests/live.journey.ts -t pause`.
const chosen = process.argv.slice(2).filter((argument) => argument !== '--quick')
const REPORT = join(ROOT, 'test-results', 'report.json')

const tool = (path: string, ...args: string[]) => run(process.execPath, [join(ROOT, 'node_modules', path), ...args])

const CODE_CHECKS: Record<string, () => boolean> = {
  'types of the main process': () => tool('typescript/bin/tsc', '-p', 'tsconfig.node.json'),
  'types of the pages': () => tool('typescript/bin/tsc', '-p', 'tsconfig.web.json'),
  style: () => tool('@biomejs/biome/bin/biome', 'check', '--error-on-warnings'),
  borders: () => runScript('check-borders.ts'),
}
const CHECKS = {
  ...(chosen.length === 0 && CODE_CHECKS),
  ...(!isQuick && { build: () => runScript('build.ts') }),
}

const failedChecks: string[] = []
for (const [name, check] of Object.entries(CHECKS)) {
  console.log(`Checking ${name}…`)
  if (!check()) failedChecks.push(name)
}

// The build has done this already, beside its other long steps.
if (isQuick) await ensureSqlite()
rmSync(REPORT, { force: true })
const projects = isQuick ? ['--project=unit', '--project=screens'] : []
const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${REPORT}`]
const testsPassed = tool('vitest/vitest.mjs', 'run', ...chosen, ...projects, ...reporters)

const report = existsSync(REPORT) ? JSON.parse(readFileSync(REPORT, 'utf8')) : {}
const { numPassedTests = 0, numFailedTests = 0, numPendingTests = 0, numTodoTests = 0 } = report
// A file that does not load, or an error between tests, fails the run without failing a test.
if (!testsPassed && numFailedTests === 0) failedChecks.push('the test run')
if (failedChecks.length > 0) console.error(`Failed: ${failedChecks.join(', ')}`)

const failed = numFailedTests + failedChecks.length
console.log(`${numPassedTests} passed, ${failed} failed, ${numPendingTests + numTodoTests} skipped`)
process.exit(failed > 0 ? 1 : 0)
