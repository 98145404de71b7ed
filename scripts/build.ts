/*
 * Builds the application in the chosen flavour, together with SQLite and, on request, the first
 * model, and prints the folder of the result.
 */
import { tryGetErrorMessage } from '@shared/log/errors'
import { buildApplication } from './build/application'
import { adviceFor, stop } from './setup/commands.mjs'
import { seedFirstModel } from './setup/first-model'
import { buildFolder, ROOT } from './setup/folders.mjs'
import { ensureSqlite } from './setup/npm-packages.mjs'
import { inTurn } from './setup/turns.mjs'

const flavour = process.argv.includes('--development') ? 'development' : 'release'

// Everything that is slow the first time runs at once.
const build = () =>
  Promise.all([
    ensureSqlite(),
    buildApplication(flavour),
    process.argv.includes('--with-first-model') && seedFirstModel(),
  ])
await inTurn(ROOT, build).catch((error) => {
  // An error with known advice shows only its message and that advice. Any other is printed whole,
  // since its stack may be needed.
  const advice = adviceFor(error)
  console.error(advice ? tryGetErrorMessage(error) : error)
  stop(advice ?? 'The build failed.')
})
console.log(`Built in ${buildFolder(flavour)}`)
