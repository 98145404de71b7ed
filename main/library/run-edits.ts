import { nowIso } from '@main/core/database/schema/columns'
import {
  displayedSegments,
  type RunHistory,
  type SpeakerDiarizationResult,
  type TranslationLines,
  type TranslationMeta,
} from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { joinTexts } from '@shared/utils/join-texts'
import { summaryOf, updateMediaRow } from './media-rows'
import { findRun, readRun, readStampOfRun, updateRun } from './run-rows'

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
    for (const { segment, index } of edits) {
      segmentAt(segments, index)
      if (typeof segment?.text !== 'string') throw new Error(`Invalid segment at index: ${index}`)
      segments[index] = segment
    }
    return storeEdit(run, { editTranscripts: segments }, summaryOf(segments))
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
    return storeEdit(run, {
      editTranscripts: segments.toSpliced(firstIndex, 2, merged),
      translation: run.translation && mergeTranslationRows(run.translation, firstIndex),
    })
  }

  async removeSegment(id: number, index: number): Promise<RunHistory> {
    const run = readRun(id)
    segmentAt(displayedSegments(run), index)
    const editTranscripts = displayedSegments(run).toSpliced(index, 1)
    const translation = run.translation?.toSpliced(index, 1) ?? null
    return storeEdit(run, { editTranscripts, translation }, summaryOf(editTranscripts))
  }

  /** A corrected line stays part of its translation, which therefore does not become stale. */
  async editTranslation(id: number, text: string, index: number): Promise<RunHistory> {
    const run = readRun(id)
    segmentAt(displayedSegments(run), index)
    const lines = run.translation
    if (!lines) {
      updateMediaRow(run.mediaId)
      return run
    }
    const length = Math.max(lines.length, index + 1)
    return updateRun(run, {
      translation: Array.from({ length }, (_, at) => (at === index ? text : (lines[at] ?? null))),
    })
  }

  /** `editSegment` without the run in the answer: carrying ten hours back at every pause would stall the typing. */
  storeTypedSegment(id: number, segment: Segment, index: number): Promise<EditStamp> {
    return stampOf(id, () => this.editSegment(id, segment, index))
  }

  storeTypedTranslation(id: number, text: string, index: number): Promise<EditStamp> {
    return stampOf(id, () => this.editTranslation(id, text, index))
  }

  async setTranslation(id: number, translation: TranslationLines | null): Promise<RunHistory | undefined> {
    return storeIfPresent(id, { translation })
  }

  async setTranslationState(
    id: number,
    translation: TranslationLines | null,
    translationMeta: TranslationMeta | null,
  ): Promise<RunHistory | undefined> {
    return storeIfPresent(id, { translation, translationMeta })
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

/** Changed segments make the translation stale: the next one starts over instead of resuming. */
function markTranslationMetaStale(meta: TranslationMeta | null): TranslationMeta | null {
  return meta && { ...meta, status: 'stale', updatedAt: nowIso() }
}

function storeEdit(run: RunHistory, fields: Partial<RunHistory>, summary?: string): RunHistory {
  return updateRun(run, { ...fields, translationMeta: markTranslationMetaStale(run.translationMeta) }, { summary })
}

function storeIfPresent(id: number, fields: Partial<RunHistory>): RunHistory | undefined {
  const run = findRun(id)
  return run && updateRun(run, fields)
}
