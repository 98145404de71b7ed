import { setUp } from './setup/set-up.mjs'

await setUp({ forTests: process.argv.includes('--tests') })
