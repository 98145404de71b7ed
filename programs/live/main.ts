/*
 * Runs live listening, parsing the options when runLiveProgram calls back.
 */
import { runLiveProgram } from '../whisper/live/live-program'
import { listen } from './listen'
import { parseOptions } from './options'

runLiveProgram((args, print, warn) => listen(parseOptions(args, warn), print, warn))
