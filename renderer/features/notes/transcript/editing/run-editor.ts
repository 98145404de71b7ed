import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { registerPendingSaves, SAVE_AGAIN_MS } from '@renderer/services/pending-saves'
import { applySpeakerDiarizationToSegments, useMediaStore } from '@renderer/store/media.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { displayedSegments, type RunHistory } from '@shared/types/records'
import { type Draft, draftsAfterMerge, draftsAfterRemoval, type FieldKind, findDraft } from './drafts'

export const SAVE_DELAY_MS = 400

const RUN_IS_GONE = 'history not found'

/** A run with changes that the page's copy does not hold yet. */
interface OpenRun {
  /** As the database holds it. Draft indexes count in its rows. */
  record: RunHistory
  drafts: Draft[]
  /** Changes that have been asked for and have not ended. */
  changesUnderWay: number
}

export const currentRun = () => useMediaStore.getState().media?.currentRunHistory ?? undefined

/**
 * Every change of a transcript goes through here, one after the other. What is typed belongs to its run and row from
 * the first key on, and outlives its field, its list and its note's time on screen.
 */
export class RunEditor {
  private readonly openRuns = new Map<number, OpenRun>()
  private queue: Promise<unknown> = Promise.resolve()
  private timer?: ReturnType<typeof setTimeout>

  /** The page's copy stays as it is until `flush`: renewing ten hours of rows and captions would stall the typing. */
  type(run: RunHistory, draft: Draft): void {
    const open = this.open(run)
    const replaced = findDraft(open.drafts, draft.kind, draft.index)
    open.drafts = [...open.drafts.filter((other) => other !== replaced), draft]
    this.saveIn(SAVE_DELAY_MS)
  }

  /** A field that is built again shows this in place of the page's older text. */
  typedText(runId: number, kind: FieldKind, index: number): string | undefined {
    return findDraft(this.openRuns.get(runId)?.drafts ?? [], kind, index)?.text
  }

  /** Stores what was typed, waits for the changes under way, and hands the result to the page. */
  flush(): Promise<void> {
    clearTimeout(this.timer)
    this.timer = undefined
    return this.saveAll({ publish: true })
  }

  /** Joins the row at `index`, as the page shows it now, with the next one. */
  mergeRows(run: RunHistory, index: number): Promise<RunHistory> {
    return this.change(run, true, async (open) => {
      const first = followRow(run, index, open.record)
      const merged = await ipcDB.runHistory.mergeSegment(run.id, first, first + 1)
      open.drafts = draftsAfterMerge(open.drafts, first, open.record)
      return merged
    })
  }

  removeRow(run: RunHistory, index: number): Promise<RunHistory> {
    return this.change(run, false, async (open) => {
      const at = followRow(run, index, open.record)
      const shortened = await ipcDB.runHistory.removeSegment(run.id, at)
      open.drafts = draftsAfterRemoval(open.drafts, at)
      return shortened
    })
  }

  /** For a change that moves no rows. It is worked out from the run with everything typed so far. */
  rewrite(
    run: RunHistory,
    isEditing: boolean,
    write: (latest: RunHistory) => Promise<RunHistory>,
  ): Promise<RunHistory> {
    return this.change(run, isEditing, ({ record }) => write(record))
  }

  private change(run: RunHistory, isEditing: boolean, write: (open: OpenRun) => Promise<RunHistory>) {
    const open = this.open(run)
    open.changesUnderWay++
    return this.inTurn(async () => {
      try {
        await this.save(open)
        open.record = await write(open)
        if (currentRun()?.id === run.id) useMediaStore.getState().actions.toggleEditing(isEditing)
        return open.record
      } finally {
        open.changesUnderWay--
        this.publish(open)
      }
    })
  }

  private open(record: RunHistory): OpenRun {
    const open = this.openRuns.get(record.id) ?? { record, drafts: [], changesUnderWay: 0 }
    this.openRuns.set(record.id, open)
    return open
  }

  private inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.queue.then(work)
    this.queue = result.catch(() => {})
    return result
  }

  /** Not started anew by each key: who types without a pause is saved too. */
  private saveIn(delay: number): void {
    this.timer ??= setTimeout(() => {
      this.timer = undefined
      this.saveAll({ publish: false })
    }, delay)
  }

  private saveAll({ publish }: { publish: boolean }): Promise<void> {
    return this.inTurn(async () => {
      for (const open of [...this.openRuns.values()]) {
        await this.save(open).catch((error) => this.reportUnsaved(open, error))
        if (publish) this.publish(open)
      }
    })
  }

  /** Goes on until nothing is left, so it also takes in what is typed meanwhile. */
  private async save(open: OpenRun): Promise<void> {
    // Others change runs too, for instance by finding their speakers.
    const held = useMediaStore.getState().media?.runHistory.find(({ id }) => id === open.record.id)
    if (held && held.updatedAt > open.record.updatedAt) open.record = held
    const next = () => open.drafts.find(({ isStored }) => !isStored)
    for (let draft = next(); draft; draft = next()) {
      open.record = await writeDraft(open.record, draft)
      draft.isStored = true
    }
  }

  /** The draft stays, and is tried again. */
  private reportUnsaved(open: OpenRun, error: unknown): void {
    const message = tryGetErrorMessage(error)
    const context = { runId: open.record.id }
    OBS_LOGGER.error({ event: 'transcript.save', message: 'An edit was not saved', context, extra: { error: message } })
    if (message.includes(RUN_IS_GONE)) {
      open.drafts = []
      return
    }
    sendError(I18nKey.transcription.info.editNotSaved, { id: 'transcript-save' })
    this.saveIn(SAVE_AGAIN_MS)
  }

  private publish(open: OpenRun): void {
    open.drafts = open.drafts.filter(({ isStored }) => !isStored)
    if (open.drafts.length === 0 && open.changesUnderWay === 0) this.openRuns.delete(open.record.id)
    // Also what could not be stored: whoever exports or copies the transcript wants what is on the screen.
    useMediaStore.getState().actions.adoptEditedRun(open.drafts.reduce(withDraft, open.record))
  }
}

/** Answers the run as it is stored now, with all that others stored meanwhile: a translation that is under way, say. */
async function writeDraft(run: RunHistory, draft: Draft): Promise<RunHistory> {
  const { basedOn, ...changes } = await storeDraft(run, draft)
  return basedOn === run.updatedAt ? { ...run, ...changes } : ipcDB.runHistory.getOne(run.id)
}

async function storeDraft(run: RunHistory, draft: Draft) {
  const { kind, index, text } = draft
  const { translation, editTranscripts } = withDraft(run, draft)
  if (kind === 'translation') {
    return { ...(await ipcDB.runHistory.storeTypedTranslation(run.id, text, index)), translation }
  }
  const row = editTranscripts?.[index]
  if (!row) throw new Error(`Invalid segment index: ${index}`)
  return { ...(await ipcDB.runHistory.storeTypedSegment(run.id, row, index)), editTranscripts }
}

function withDraft(run: RunHistory, { kind, index, text }: Draft): RunHistory {
  const lines = run.translation
  if (kind === 'translation')
    return lines && index < lines.length ? { ...run, translation: lines.with(index, text) } : run
  const rows = displayedSegments(run)
  const [shown] = applySpeakerDiarizationToSegments(rows.slice(index, index + 1), run.speakerDiarizationResult)
  return shown ? { ...run, editTranscripts: rows.with(index, { ...shown, text }) } : run
}

/** Where a row that the user chose has got to, after the merges and removals that were ahead in the queue. */
function followRow(seen: RunHistory, index: number, latest: RunHistory): number {
  const row = displayedSegments(seen)[index]
  const rows = displayedSegments(latest)
  if (rows.length === displayedSegments(seen).length) return index
  const moved = rows.findIndex(({ start, stop }) => start === row?.start && stop === row.stop)
  if (moved < 0) throw new Error(`Invalid segment index: ${index}`)
  return moved
}

export const runEditor = new RunEditor()
registerPendingSaves(() => runEditor.flush())
