import { buildApplication } from './build/application'
import { seedFirstModel } from './setup/first-model'
import { buildFolder } from './setup/folders.mjs'
import { ensureSqlite } from './setup/npm-packages.mjs'

const flavour = process.argv.includes('--development') ? 'development' : 'release'

// Everything that is slow the first time runs at once.
await Promise.all([
  ensureSqlite(),
  buildApplication(flavour),
  process.argv.includes('--with-first-model') && seedFirstModel(),
])
console.log(`Built in ${buildFolder(flavour)}`)
