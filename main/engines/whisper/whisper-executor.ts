/*
 * Runs the whisper runner for callers that await the result, either to transcribe or to detect a
 * language. Both paths check the model file, start the runner, parse its lines as they arrive and
 * judge the exit code at the end. Each is wrapped in an observed operation and in modelUse.during.
 * Transcribing throws on every failure, while detection answers with an empty result if the model
 * cannot be used.
 */
import { throwIfStopped } from '@main/core/manual-stop'
import { type OperationCollector, observeOperation } from '@main/core/observe'
import { modelUse } from '@main/models/model-use'
import { summarizeArgsForLog } from '@shared/log/summary'
import type { WhisperModel } from '@shared/types/enums'
import type { Segment } from '@shared/types/segment'
import type { WhisperOptions } from '@shared/types/whisper'
import { EngineFailure, faultIn, MissingModel } from '../failure-key'
import type { HalfHeard } from '../half-heard'
import { buildArgs, findModelFault, whisperModelPath } from './run-args'
import { runRunner } from './run-runner'
import { extractErrorMessage, parseLanguages, parseProgress, parseSegments } from './runner-output'

/** Well below the smallest model. */
const MINIMUM_MODEL_BYTES = 50 * 2 ** 20
const LOG_TAIL_LENGTH = 1500

export interface WhisperJob {
  params: WhisperOptions
  audioPath: string
  onProgress?(percent: number): void
  signal?: AbortSignal
  /** Only the rest is heard then. */
  heard?: HalfHeard
}

interface Detection {
  language: string | null
  probability: number
}

/** Runs of the file runner that the caller waits for. They send no events and write no file. */
export class WhisperExecutor {
  execute(job: WhisperJob): Promise<{ segments: Segment[]; log: string }> {
    const { model, language, isUseGPU, isTranslateToEnglish } = job.params
    return observeOperation({
      event: 'whisper.execute',
      context: { audioPath: job.audioPath, model, language, isUseGPU, isTranslateToEnglish },
      // The model check happens inside `during` too, not just the run itself.
      handler: (operation) => modelUse.during(model, () => transcribe(job, operation)),
    })
  }

  detectLanguage(audioPath: string, model: WhisperModel): Promise<Detection> {
    return observeOperation({
      event: 'whisper.language.detect',
      context: { audioPath, model },
      // The path is resolved within the handler, so an unknown model fails inside the observed
      // operation.
      handler: (operation) => modelUse.during(model, () => detect(audioPath, whisperModelPath(model), operation)),
    })
  }
}

export const whisperExecutor = new WhisperExecutor()

async function transcribe({ params, audioPath, onProgress, signal, heard }: WhisperJob, operation: OperationCollector) {
  const modelPath = whisperModelPath(params.model)
  const detail = await findModelFault(modelPath, MINIMUM_MODEL_BYTES)
  // The operation records the precise cause, such as a file that is too small; the thrown error
  // names just the path.
  if (detail) {
    operation.end({
      status: 'fail',
      message: 'Transcribe model is not readable',
      context: { modelPath },
      extra: { detail },
    })
    throw new MissingModel(`Model file not found: ${modelPath}`)
  }
  // The file check was awaited, so a stop may have come in the meantime.
  throwIfStopped(signal)
  // No output file is given: the segments are read from the runner's standard output.
  const args = buildArgs(params, audioPath, undefined, heard)
  operation.addMessage(`Running whisper with args summary: ${summarizeArgsForLog(args)}`)

  const segments: Segment[] = []
  let log = ''
  // Kept apart, since somebody may well say "failed to" in the recording.
  let diagnostics = ''
  const end = await runRunner({
    logPrefix: 'WHISPER-EXECUTOR',
    args,
    signal,
    // Whole lines arrive here, so each piece can be parsed by itself. `heard` receives the
    // segments at once, before it is known whether the run will succeed.
    onOutput(lines) {
      log += lines
      const found = parseSegments(lines, params.language)
      segments.push(...found)
      heard?.add(found)
    },
    onDiagnostics(lines) {
      log += lines
      diagnostics += lines
      // Just the first language of a piece is used; the caller can still search the whole log that
      // is returned.
      const [detectedLanguage] = parseLanguages(lines)
      if (detectedLanguage) operation.addContext({ detectedLanguage })
      if (detectedLanguage && heard) heard.language = detectedLanguage.language
      const percent = parseProgress(lines)
      if (percent !== undefined) onProgress?.(percent)
    },
  })

  // Must come before the exit code is judged: a runner ended by the signal has a null exit code
  // and would otherwise be reported as a failure. A stopped run also throws when the runner still
  // managed to exit with 0.
  throwIfStopped(signal)
  const { exitCode } = end
  if (exitCode !== 0) {
    // A fault from runRunner, such as a fatal signal, goes before anything guessed from the log.
    const error = end.fault ?? extractErrorMessage(diagnostics)
    operation.end({ status: 'fail', message: 'Transcription failed', extra: { error, exitCode } })
    throw new EngineFailure(error, faultIn(end.fault ?? '', diagnostics, args))
  }
  operation.addContext({ segmentCount: segments.length, exitCode })
  // Silence is a success with an empty list. The end of the log is recorded so that it can be told
  // from output that did not parse.
  if (segments.length === 0) {
    operation.addMessage('No segments parsed from output')
    operation.addExtra({ logTail: log.slice(-LOG_TAIL_LENGTH), exitCode, signal: end.signal })
  }
  operation.end({ status: 'success', message: `Transcribed ${segments.length} segments` })
  return { segments, log }
}

async function detect(audioPath: string, modelPath: string, operation: OperationCollector): Promise<Detection> {
  // Starts at probability 0 and is replaced only by a strictly greater one, so the first of equals
  // wins: fr 0.8, en 0.6, de 0.8 gives `fr`.
  let best: Detection = { language: null, probability: 0 }
  const detail = await findModelFault(modelPath, MINIMUM_MODEL_BYTES)
  if (detail) {
    operation.end({ status: 'fail', message: 'Language detect model is not readable', extra: { detail } })
    // Nothing is thrown here; the caller sees a null language, the same as when nothing was
    // detected.
    return best
  }
  const args = ['-f', audioPath, '--model', modelPath, '--detect-language']
  operation.addMessage(`Running whisper with args summary: ${summarizeArgsForLog(args)}`)

  let diagnostics = ''
  const { exitCode, fault } = await runRunner({
    logPrefix: 'WHISPER-LANGUAGE-DETECT',
    args,
    onDiagnostics(lines) {
      diagnostics += lines
      for (const found of parseLanguages(lines)) if (found.probability > best.probability) best = found
    },
  })
  // Unlike an unusable model, a failed runner does throw, also when a language had already been
  // found.
  if (exitCode !== 0) {
    operation.end({ status: 'fail', message: 'Language detection failed', extra: { exitCode } })
    throw new Error(fault ?? extractErrorMessage(diagnostics))
  }
  if (best.language) operation.end({ status: 'success', message: 'Language detected', context: { ...best } })
  else operation.end({ status: 'fail', message: 'Language not detected' })
  return best
}
