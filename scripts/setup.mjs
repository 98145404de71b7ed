/*
 * Turns two optional command-line flags into booleans and awaits setUp.
 */
import { setUp } from './setup/set-up.mjs'

const isAsked = (/** @type {string} */ name) => process.argv.includes(name)

await setUp({ forTests: isAsked('--tests'), forBenchmarks: isAsked('--benchmarks') })
