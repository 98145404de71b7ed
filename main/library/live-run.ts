/*
 * Turns the settings and segments of a live session into the file-engine parameters and the JSON
 * result that a run stores. A known scene first adds its values to `realtime`, and that one object
 * then goes into both outputs, so the two cannot disagree. Nothing is read from or written to the
 * database here.
 */
import { resolveAsrFileAdvancesByPreset } from '@shared/constants/transcribe/asr-advances'
import { resolveFileScenePresetFromRealtimePreset } from '@shared/constants/transcribe/scenes'
import {
  mapRealtimeParamsToFileParams,
  normalizeFileEngineParamsForStorage,
} from '@shared/constants/transcribe/stored-params'
import { resolveWhisperParamsByScenePreset } from '@shared/constants/transcribe/whisper-scenes'
import type { RunHistory } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import type { RealtimeParams } from '@shared/types/whisper'

/** Describes a live session as a run, with file parameters by which its recording can be transcribed again. */
export function describeLiveRun(
  name: string,
  segments: readonly Segment[],
  session: RealtimeParams,
  liveScene?: string,
): Pick<RunHistory, 'params'> & { runResult: string } {
  const scene = resolveFileScenePresetFromRealtimePreset(liveScene)
  // Spread last, the scene's advances win over the session's own; without a scene the session
  // itself is passed on.
  const realtime: RealtimeParams =
    scene && session.engine === 'sherpa-onnx'
      ? { ...session, advances: { ...session.advances, ...resolveAsrFileAdvancesByPreset(scene) } }
      : session
  // Later entries win: the scene's whisper values replace the mapped ones, and `realtime`, `name`
  // and `threads` replace both.
  const params = normalizeFileEngineParamsForStorage({
    ...mapRealtimeParamsToFileParams(realtime),
    ...(scene && session.engine === 'whisper-realtime' ? resolveWhisperParamsByScenePreset(scene) : {}),
    realtime,
    name: name || 'un title',
    threads: 2,
  })
  // Unlike the whisper runner's, these offsets count 10 ms, as the segments do.
  const transcription = segments.map(({ text, start, stop }) => ({ text, offsets: { from: start, to: stop } }))
  const runResult = JSON.stringify({ source: 'realtime', engine: session.engine, params: realtime, transcription })
  return { params, runResult }
}
