/*
 * Puts the header above either the detail of the selected link or the overview, and keeps the
 * plans dialog mounted with the ids of undecided links; it opens and closes by those ids.
 */
import { useLinkTranscriptionStore, useLinkViewSelector } from '@renderer/store/link.store'
import { useShallow } from 'zustand/react/shallow'
import { DetailPanel } from './detail/detail-panel'
import { TranscriptionPlansDialog } from './dialogs/transcription-plans-dialog'
import { OverviewPanel } from './overview/overview-panel'
import { PageHeader } from './page-header'

/** All links, or the one that is selected. */
export function LinkTranscriptionPage() {
  const { selectedTask, selectedSource } = useLinkViewSelector()
  // `flatMap` drops decided tasks and builds a new array each time, so `useShallow` compares the
  // ids and avoids needless redraws.
  const undecidedIds = useLinkTranscriptionStore(
    useShallow(({ activeTasks }) =>
      activeTasks.flatMap((task) => (task.pendingInitialTranscriptionConfig ? task.id : [])),
    ),
  )
  return (
    <div className="flex size-full min-h-0 flex-col">
      <PageHeader />
      {selectedTask && selectedSource ? <DetailPanel /> : <OverviewPanel />}
      <TranscriptionPlansDialog taskIds={undecidedIds} />
    </div>
  )
}
