/*
 * Runs a file transcription through the application's database requests and actions, and gathers
 * the events that come back to its page. A `PageRun` comes from `add`, which already listens;
 * `start` then sets the engine going, and `finish` waits for the end and stores the outcome. The
 * segments stored are read from the same `events` list that the listener fills. `enginesOf` works
 * apart from this, on the system's process table.
 */
import { join } from 'node:path'
import { AudioFileType } from '@shared/types/enums'
import type { Media, RunHistory } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { resolveFileTranscribeEngine, type TranscribeParams } from '@shared/types/whisper'
import type { TestApp } from './app'
import { descendantsOf } from './processes'

type Payload = Record<string, unknown>

const KINDS = ['progress', 'meta', 'language-detect', 'data', 'close', 'error'] as const
type Kind = (typeof KINDS)[number]

/** The engine processes that the application has running. */
export function enginesOf(app: TestApp) {
  // Grandchildren count too, and the pattern may match anywhere in the command line, arguments
  // included.
  return descendantsOf(app.process.pid as number).filter(({ command }) =>
    /quillmere-(transcribe|ml-engine)/.test(command),
  )
}

/** Plays the main window's part in one transcription, by requests and events alone. */
export class PageRun {
  readonly events: { kind: Kind; payload: Payload }[] = []
  /** Settles with the close or error event. */
  readonly ended: Promise<Payload>
  private onEnd!: (payload: Payload) => void

  private constructor(
    private readonly app: TestApp,
    readonly id: number,
    private readonly mediaId: number,
    private readonly params: TranscribeParams,
  ) {
    // The executor runs at once, so `onEnd` is set before `listen` can need it.
    this.ended = new Promise((resolve) => {
      this.onEnd = resolve
    })
  }

  /** Adds the file to the library, with a run that has not started. */
  static async add(app: TestApp, filePath: string, params: TranscribeParams): Promise<PageRun> {
    const media = await app.database<Media>('media.addOne', {
      name: 'Clip',
      filePath,
      fileType: AudioFileType.File,
      spaceId: 1,
    })
    const { id } = await app.database<RunHistory>('runHistory.addOne', media.id, params)
    const run = new PageRun(app, id, media.id, params)
    // Listening comes before the run is handed out, so `start` cannot outpace it.
    await run.listen()
    return run
  }

  get segments(): Segment[] {
    // One data event may carry several segments: payloads `[a, b]` and `[c]` become `a, b, c`.
    return (this.payloads('data').flat() as unknown as Segment[]).map(({ text, start, stop }) => ({
      text,
      start,
      stop,
    }))
  }

  payloads(...kinds: Kind[]): Payload[] {
    return this.events.filter(({ kind }) => kinds.includes(kind)).map(({ payload }) => payload)
  }

  async start(): Promise<this> {
    const audioPath = await this.app.database('media.ensureWavCache', this.mediaId)
    await this.app.database('runHistory.run', this.id)
    await this.app.action('fileTranscribe.runWithParams', this.id, this.params, audioPath, this.outputFile)
    return this
  }

  /** Waits for the end, and answers the run as it was stored. */
  async finish(): Promise<RunHistory> {
    const { isManualStop } = await this.ended
    const json = resolveFileTranscribeEngine(this.params) === 'whisper' ? `${this.outputFile}.json` : undefined
    // Only a missing `isManualStop` means success; `false` is a failure that nobody asked for.
    if (isManualStop === undefined) await this.app.database('runHistory.finishRun', this.id, this.segments, json)
    else await this.app.database('runHistory.failRun', this.id, this.segments, isManualStop)
    await this.app.action('fileTranscribe.clearRunningInfo', this.id)
    return this.app.database('runHistory.getOne', this.id)
  }

  /**
   * Has no extension: run 7 gets `output-json/7`, and `finish` looks for `7.json` beside it.
   */
  private get outputFile(): string {
    return join(this.app.userData, 'data', 'output-json', String(this.id))
  }

  /** One listener for all channels, which keeps their order. */
  private async listen(): Promise<void> {
    // The id keeps names apart, as Playwright refuses to expose the same one twice on a page.
    const name = `hearRun${this.id}`
    await this.app.page.exposeFunction(name, (kind: Kind, payload: Payload) => {
      // A payload may be an object or a list, whose first item then tells the run. An empty list
      // matches none.
      const [{ runId, runningId } = {}] = [payload].flat()
      if ((runId ?? runningId) !== this.id) return
      // Stored before `ended` settles, so that `finish` sees the last event too.
      this.events.push({ kind, payload })
      if (kind === 'close' || kind === 'error') this.onEnd(payload)
    })
    await this.app.page.evaluate(
      `for (const kind of ${JSON.stringify(KINDS)}) shellBridge.on('whisper.run.' + kind, (payload) => ${name}(kind, payload))`,
    )
  }
}
