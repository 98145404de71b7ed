import { useLinkTranscriptionDataSelector } from '@renderer/store/link.store'
import { DetailPanel } from './detail/detail-panel'
import { TranscriptionPlansDialog } from './dialogs/transcription-plans-dialog'
import { OverviewPanel } from './overview/overview-panel'
import { PageHeader } from './page-header'

/** All links, or the one that is selected. */
export function LinkTranscriptionPage() {
  const { hasSelection, pendingTranscriptionConfigTaskIds } = useLinkTranscriptionDataSelector()
  return (
    <div className="flex size-full min-h-0 flex-col">
      <PageHeader />
      {hasSelection ? <DetailPanel /> : <OverviewPanel />}
      <TranscriptionPlansDialog taskIds={pendingTranscriptionConfigTaskIds} />
    </div>
  )
}
