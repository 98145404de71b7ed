import { DB, inTransaction } from '@main/core/database/db'
import { nowIso } from '@main/core/database/schema/columns'
import { translationDraftSchema } from '@main/core/database/schema/library'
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
    const run = readRun(id)
    const segments = [...displayedSegments(run)]
    const changed: number[] = []
    for (const { segment, index } of edits) {
      const { text } = segmentAt(segments, index)
      if (typeof segment?.text !== 'string') throw new Error(`Invalid segment at index: ${index}`)
      if (segment.text !== text) changed.push(index)
      segments[index] = segment
    }
    return storeEdit(run, { editTranscripts: segments }, (stale) => [...stale, ...changed], summaryOf(segments))
  }

  async mergeSegment(id: number, firstIndex: number, secondIndex: number): Promise<RunHistory> {
    const run = readRun(id)
    const segments = displayedSegments(run)
    const first = segmentAt(segments, firstIndex)
    const second = segmentAt(segments, secondIndex)
    if (secondIndex !== firstIndex + 1) {
      throw new Error(`Only neighbouring segments can be merged: ${firstIndex}, ${secondIndex}`)
    }
    const merged = { start: first.start, stop: second.stop, text: joinTexts(first.text, second.text) }
    const fields = {
      editTranscripts: segments.toSpliced(firstIndex, 2, merged),
      translation: run.translation && mergeTranslationRows(run.translation, firstIndex),
    }
    const lacksLine = [first, second].some(({ text }, at) => text.trim() && !run.translation?.[firstIndex + at]?.trim())
    return storeEdit(run, fields, (stale) => [
      ...stale.map((line) => (line > firstIndex ? line - 1 : line)),
      // Half of it was not translated yet.
      ...(lacksLine ? [firstIndex] : []),
    ])
  }

  async removeSegment(id: number, index: number): Promise<RunHistory> {
    const run = readRun(id)
    segmentAt(displayedSegments(run), index)
    const editTranscripts = displayedSegments(run).toSpliced(index, 1)
    const translation = run.translation?.toSpliced(index, 1) ?? null
    const withoutRow = (stale: number[]) =>
      stale.flatMap((line) => (line === index ? [] : line > index ? line - 1 : line))
    return storeEdit(run, { editTranscripts, translation }, withoutRow, summaryOf(editTranscripts))
  }

  /** A corrected line stays part of its translation, which therefore does not become stale. Nothing replaces it later. */
  async editTranslation(id: number, text: string, index: number): Promise<RunHistory> {
    const run = readRun(id)
    segmentAt(displayedSegments(run), index)
    const lines = run.translation
    if (!lines) {
      updateMediaRow(run.mediaId)
      return run
    }
    const length = Math.max(lines.length, index + 1)
    const translation = Array.from({ length }, (_, at) => (at === index ? text : (lines[at] ?? null)))
    const { translationMeta } = run
    const staleLines = translationMeta?.staleLines?.filter((line) => line !== index)
    const meta = translationMeta && staleLines && { ...translationMeta, staleLines }
    return updateRun(run, {
      translation,
      ...(meta && { translationMeta: settleStatus(meta, { ...run, translation }) }),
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
    const lines = { translation, translationMeta }
    DB.insert(translationDraftSchema)
      .values({ runHistoryId: id, ...lines })
      .onConflictDoUpdate({ target: translationDraftSchema.runHistoryId, set: lines })
      .run()
  }

  async getTranslationDraft(id: number): Promise<Pick<RunHistory, 'translation' | 'translationMeta'> | undefined> {
    return DB.select().from(translationDraftSchema).where(eq(translationDraftSchema.runHistoryId, id)).get()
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

function segmentAt(segments: readonly Segment[], index: number): Segment {
  const segment = Number.isInteger(index) ? segments[index] : undefined
  if (!segment) throw new Error(`Invalid segment index: ${index}`)
  return segment
}

/** The lines may be fewer than the segments; those that end before the merge stay as they are. */
function mergeTranslationRows(lines: TranslationLines, firstIndex: number): TranslationLines {
  if (firstIndex >= lines.length) return lines
  return lines.toSpliced(firstIndex, 2, joinTexts(lines[firstIndex] ?? '', lines[firstIndex + 1] ?? '') || null)
}

/** The stale lines after an edit, by those before it. */
type FollowStale = (stale: number[]) => number[]

/** Changed segments make the translation stale. The next one sends only them again, where they are known. */
function markTranslationMetaStale(meta: TranslationMeta | null, follow: FollowStale): TranslationMeta | null {
  if (!meta) return null
  const known = meta.staleLines ?? (meta.status === 'stale' ? undefined : [])
  const staleLines = known && [...new Set(follow(known))].sort((a, b) => a - b)
  return { ...meta, status: 'stale', staleLines, updatedAt: nowIso() }
}

function storeEdit(run: RunHistory, fields: Partial<RunHistory>, follow: FollowStale, summary?: string): RunHistory {
  const stale = markTranslationMetaStale(run.translationMeta, follow)
  const translationMeta = stale && settleStatus(stale, { ...run, ...fields })
  return updateRun(run, { ...fields, translationMeta }, { summary })
}

/** Once no line is left to renew, nothing is stale any more. A row without text has nothing to translate. */
function settleStatus(meta: TranslationMeta, run: RunHistory): TranslationMeta {
  const segments = displayedSegments(run)
  const staleLines = meta.staleLines?.filter((line) => segments[line]?.text.trim())
  if (meta.status !== 'stale' || staleLines?.length !== 0) return { ...meta, staleLines }
  const isWhole = segments.every(({ text }, at) => !text.trim() || run.translation?.[at]?.trim())
  return { ...meta, staleLines, status: isWhole ? 'completed' : 'partial' }
}

function storeIfPresent(id: number, fields: Partial<RunHistory>): RunHistory | undefined {
  const run = findRun(id)
  return run && updateRun(run, fields)
}
