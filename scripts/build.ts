import { buildApplication } from './build/application'
import { localAdvice, stop } from './setup/commands.mjs'
import { seedFirstModel } from './setup/first-model'
import { buildFolder } from './setup/folders.mjs'
import { ensureSqlite } from './setup/npm-packages.mjs'

const flavour = process.argv.includes('--development') ? 'development' : 'release'

// Everything that is slow the first time runs at once.
await Promise.all([
  ensureSqlite(),
  buildApplication(flavour),
  process.argv.includes('--with-first-model') && seedFirstModel(),
]).catch((error) => {
  console.error(error)
  stop(localAdvice(error) ?? 'The build failed.')
})
console.log(`Built in ${buildFolder(flavour)}`)
