import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { useState } from 'react'

/** What the user has changed. Links that arrive meanwhile are to be transcribed, with the defaults. */
export function usePlanChoices(tasks: LinkTranscriptionTask[]) {
  const [skippedIds, setSkippedIds] = useState<string[]>([])
  const [drafts, setDrafts] = useState<Record<string, TranscribeFormValues>>({})
  const ids = tasks.map(({ id }) => id)
  return {
    isSelected: (id: string) => !skippedIds.includes(id),
    toggle: (id: string) =>
      setSkippedIds((skipped) => (skipped.includes(id) ? skipped.filter((one) => one !== id) : [...skipped, id])),
    selectAll: () => setSkippedIds([]),
    selectNone: () => setSkippedIds(ids),
    draftOf: (id: string): TranscribeFormValues | undefined => drafts[id],
    change: (id: string, values: TranscribeFormValues) => setDrafts((all) => ({ ...all, [id]: values })),
    /** Each link keeps its own range, which another's length says nothing about. */
    changeAll: (values: TranscribeFormValues) =>
      setDrafts((all) =>
        Object.fromEntries(
          ids.map((id) => [id, { ...structuredClone(values), offsetRange: all[id]?.offsetRange ?? [0, 0] }]),
        ),
      ),
  }
}
