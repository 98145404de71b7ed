import { DB, inTransaction } from '@main/core/database/db'
import { nowIso } from '@main/core/database/schema/columns'
import { translationDraftSchema } from '@main/core/database/schema/library'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { I18nKey } from '@shared/i18n/keys'
import { hasText } from '@shared/translation/lines'
import {
  displayedSegments,
  type RunHistory,
  type SpeakerDiarizationResult,
  type TranslationLines,
  type TranslationMeta,
} from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { joinTexts } from '@shared/utils/join-texts'
import { eq } from 'drizzle-orm'
import { summaryOf, updateMediaRow } from './media-rows'
import { findRun, readRun, readStampOfRun, updateRun } from './run-rows'
import { storeTyped } from './unstored-edits'

/** What an edit changes in a run besides the edited text, and the `updatedAt` that the run had before. */
export type EditStamp = Pick<RunHistory, 'updatedAt' | 'translationMeta'> & { basedOn?: string }

export interface SegmentEdit {
  segment: Segment
  index: number
}

/**
 * What the user changes in a run after it has ended. Indexes count in the displayed list. No edit waits between
 * reading and writing, so edits of one run take effect in the order of their arrival and none overwrites another.
 */
export class RunEdits {
  async editSegment(id: number, segment: Segment, index: number): Promise<RunHistory> {
    return this.batchEditSegments(id, [{ segment, index }])
  }

  async batchEditSegments(id: number, edits: SegmentEdit[]): Promise<RunHistory> {
    const run = readHeard(id)
    const segments = [...displayedSegments(run)]
    const changed: number[] = []
    for (const { segment, index } of edits) {
      const { text } = segmentAt(segments, index)
      if (typeof segment?.text !== 'string') throw new Error(`Invalid segment at index: ${index}`)
      if (segment.text !== text) changed.push(index)
      segments[index] = segment
    }
    return storeEdit(run, segments, { outdated: () => changed }, summaryOf(segments))
  }

  async mergeSegment(id: number, firstIndex: number, secondIndex: number): Promise<RunHistory> {
    const run = readHeard(id)
    const segments = displayedSegments(run)
    const first = segmentAt(segments, firstIndex)
    const second = segmentAt(segments, secondIndex)
    if (secondIndex !== firstIndex + 1) {
      throw new Error(`Only neighbouring segments can be merged: ${firstIndex}, ${secondIndex}`)
    }
    const merged = { start: first.start, stop: second.stop, text: joinTexts(first.text, second.text) }
    // What a row said before it was emptied does not come back, and who wrote that no longer counts.
    const emptied = [firstIndex, secondIndex].filter((index) => !hasText(segments[index]?.text))
    const lacksLine = (lines: TranslationLines) =>
      [first, second].some(({ text }, at) => hasText(text) && !hasText(lines[firstIndex + at]))
    return storeEdit(run, segments.toSpliced(firstIndex, 2, merged), {
      followLines: (lines) => mergeTranslationRows(lines, firstIndex, [first, second]),
      moveLine: (line) => (emptied.includes(line) ? [] : line > firstIndex ? line - 1 : line),
      // Half of it was not translated yet.
      outdated: (lines) => (lacksLine(lines) ? [firstIndex] : []),
    })
  }

  async removeSegment(id: number, index: number): Promise<RunHistory> {
    const run = readHeard(id)
    segmentAt(displayedSegments(run), index)
    const segments = displayedSegments(run).toSpliced(index, 1)
    const change: RowChange = {
      followLines: (lines) => lines.toSpliced(index, 1),
      moveLine: (line) => (line === index ? [] : line > index ? line - 1 : line),
    }
    return storeEdit(run, segments, change, summaryOf(segments))
  }

  /** A corrected line stays part of its translation, which therefore does not become stale. Nothing replaces it later. */
  async editTranslation(id: number, text: string, index: number): Promise<RunHistory> {
    const run = readRun(id)
    segmentAt(displayedSegments(run), index)
    const { translation, translationMeta } = run
    if (!translation || translation[index] === text) {
      updateMediaRow(run.mediaId)
      return run
    }
    return inTransaction(() => {
      const draft = readTranslationDraft(id)
      if (draft && draft.translationMeta.targetLang === translationMeta?.targetLang) {
        writeTranslationDraft(id, withTypedLine(run, draft, index, text))
      }
      return updateRun(run, withTypedLine(run, { translation, translationMeta }, index, text))
    })
  }

  /** `editSegment` without the run in the answer: carrying ten hours back at every pause would stall the typing. */
  storeTypedSegment(id: number, segment: Segment, index: number): Promise<EditStamp> {
    return storeTyped(() => stampOf(id, () => this.editSegment(id, segment, index)))
  }

  storeTypedTranslation(id: number, text: string, index: number): Promise<EditStamp> {
    return storeTyped(() => stampOf(id, () => this.editTranslation(id, text, index)))
  }

  async setTranslation(id: number, translation: TranslationLines | null): Promise<RunHistory | undefined> {
    return storeIfPresent(id, { translation })
  }

  async setTranslationState(
    id: number,
    translation: TranslationLines | null,
    translationMeta: TranslationMeta | null,
  ): Promise<RunHistory | undefined> {
    return inTransaction(() => {
      DB.delete(translationDraftSchema).where(eq(translationDraftSchema.runHistoryId, id)).run()
      return storeIfPresent(id, { translation, translationMeta })
    })
  }

  /** Keeps lines that are to take the place of the run's translation, but not yet. */
  async setTranslationDraft(
    id: number,
    translation: TranslationLines,
    translationMeta: TranslationMeta,
  ): Promise<void> {
    writeTranslationDraft(id, { translation, translationMeta })
  }

  async getTranslationDraft(id: number): Promise<Pick<RunHistory, 'translation' | 'translationMeta'> | undefined> {
    return readTranslationDraft(id)
  }

  async setSpeakerDiarizationResult(
    id: number,
    speakerDiarizationResult: SpeakerDiarizationResult | null,
  ): Promise<RunHistory | undefined> {
    return storeIfPresent(id, { speakerDiarizationResult })
  }
}

async function stampOf(id: number, edit: () => Promise<RunHistory>): Promise<EditStamp> {
  const basedOn = readStampOfRun(id)
  const { updatedAt, translationMeta } = await edit()
  return { basedOn, updatedAt, translationMeta }
}

/**
 * While rows are still heard, an edited copy of them would hide those to come. The line does not tell: a run that was
 * stopped on a full disk is still in it.
 */
function readHeard(id: number): RunHistory {
  if (fileTranscribeAction.isHearing(id)) throw new Error(I18nKey.warning.taskInRunning)
  return readRun(id)
}

function segmentAt(segments: readonly Segment[], index: number): Segment {
  const segment = Number.isInteger(index) ? segments[index] : undefined
  if (!segment) throw new Error(`Invalid segment index: ${index}`)
  return segment
}

/** The lines may be fewer than the segments; those that end before the merge stay as they are. */
function mergeTranslationRows(lines: TranslationLines, firstIndex: number, rows: Segment[]): TranslationLines {
  if (firstIndex >= lines.length) return lines
  const merged = rows.map(({ text }, at) => (hasText(text) && lines[firstIndex + at]) || '').reduce(joinTexts)
  return lines.toSpliced(firstIndex, 2, merged || null)
}

/** What an edit of the segments means for a translation of them. */
interface RowChange {
  /** Not given when no segment moves. */
  followLines?(lines: TranslationLines): TranslationLines
  /** The number that a line has after the edit, if it is still there. Not given when no segment moves. */
  moveLine?(line: number): number | []
  /** The lines that the edit leaves to be renewed, by their new numbers. */
  outdated?(lines: TranslationLines): number[]
}

const inOrder = (numbers: number[]) => [...new Set(numbers)].sort((a, b) => a - b)

/**
 * Changed segments make a translation stale. The next one sends only them again, where they are known, and never those
 * whose lines the user has written.
 */
function markTranslationMetaStale(
  meta: TranslationMeta,
  lines: TranslationLines | null,
  { moveLine, outdated }: RowChange,
): TranslationMeta {
  const follow = (numbers: number[]) => (moveLine ? numbers.flatMap(moveLine) : numbers)
  const writtenLines = meta.writtenLines && inOrder(follow(meta.writtenLines))
  const known = meta.staleLines ?? (meta.status === 'stale' ? undefined : [])
  const staleLines =
    known &&
    inOrder([...follow(known), ...(outdated?.(lines ?? []) ?? [])]).filter((line) => !writtenLines?.includes(line))
  return { ...meta, status: 'stale', staleLines, writtenLines, updatedAt: nowIso() }
}

/** A translation in which the user has written a line. One that was emptied is open again. */
function withTypedLine<Meta extends TranslationMeta | null>(
  run: RunHistory,
  { translation: lines, translationMeta }: { translation: TranslationLines; translationMeta: Meta },
  index: number,
  text: string,
) {
  const length = Math.max(lines.length, index + 1)
  const translation = Array.from({ length }, (_, at) => (at === index ? text : (lines[at] ?? null)))
  if (!translationMeta) return { translation, translationMeta }
  const others = (numbers?: number[]) => numbers?.filter((line) => line !== index)
  const written = others(translationMeta.writtenLines)
  const meta = {
    ...translationMeta,
    staleLines: others(translationMeta.staleLines),
    writtenLines: written && hasText(text) ? inOrder([...written, index]) : written,
  }
  return { translation, translationMeta: settleStatus(meta, displayedSegments(run), translation) }
}

/** What changes in a translation whose segments are now these. */
function followEdit<Meta extends TranslationMeta | null>(
  segments: Segment[],
  { translation, translationMeta }: { translation: TranslationLines | null; translationMeta: Meta },
  change: RowChange,
) {
  const lines = translation && (change.followLines?.(translation) ?? translation)
  const stale = translationMeta && markTranslationMetaStale(translationMeta, translation, change)
  return {
    // A long list that stays as it is need not be written at every pause in the typing.
    ...(lines && lines !== translation && { translation: lines }),
    translationMeta: stale && settleStatus(stale, segments, lines),
  }
}

/** A translation that waits aside for its last lines follows the segments too. */
function storeEdit(run: RunHistory, segments: Segment[], change: RowChange, summary?: string): RunHistory {
  return inTransaction(() => {
    const draft = readTranslationDraft(run.id)
    if (draft) writeTranslationDraft(run.id, { ...draft, ...followEdit(segments, draft, change) })
    return updateRun(run, { editTranscripts: segments, ...followEdit(segments, run, change) }, { summary })
  })
}

/** Once no line is left to renew, nothing is stale any more. A row without text has nothing to translate. */
function settleStatus(meta: TranslationMeta, segments: Segment[], lines: TranslationLines | null): TranslationMeta {
  const staleLines = meta.staleLines?.filter((line) => hasText(segments[line]?.text))
  if (meta.status !== 'stale' || staleLines?.length !== 0) return { ...meta, staleLines }
  const isWhole = segments.every(({ text }, at) => !hasText(text) || hasText(lines?.[at]))
  return { ...meta, staleLines, status: isWhole ? 'completed' : 'partial' }
}

type TranslationDraft = Pick<typeof translationDraftSchema.$inferSelect, 'translation' | 'translationMeta'>

const readTranslationDraft = (id: number): TranslationDraft | undefined =>
  DB.select().from(translationDraftSchema).where(eq(translationDraftSchema.runHistoryId, id)).get()

function writeTranslationDraft(id: number, draft: TranslationDraft): void {
  DB.insert(translationDraftSchema)
    .values({ runHistoryId: id, ...draft })
    .onConflictDoUpdate({ target: translationDraftSchema.runHistoryId, set: draft })
    .run()
}

function storeIfPresent(id: number, fields: Partial<RunHistory>): RunHistory | undefined {
  const run = findRun(id)
  return run && updateRun(run, fields)
}
