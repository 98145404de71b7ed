import { setUp } from './setup/set-up.mjs'

setUp({ forTests: process.argv.includes('--tests') })
