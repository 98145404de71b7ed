/*
 * Runs `dictate` as a live program, with options parsed from its arguments.
 */
import { runLiveProgram } from '../whisper/live/live-program'
import { dictate } from './dictate'
import { parseOptions } from './options'

runLiveProgram((args, print, warn) => dictate(parseOptions(args, warn), print, warn))
