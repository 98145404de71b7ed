import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useSelectedLink } from '../task/task-info'
import { DetailHeader } from './detail-header'
import { LinkPreview } from './link-preview'
import { TranscriptColumn } from './transcript-column'
import { useNoteExport } from './use-note-export'

/** One link: its media on the left, its words on the right. Narrow windows show them one above the other. */
export function DetailPanel() {
  const { info } = useSelectedLink()
  const noteExport = useNoteExport(info)
  return (
    <ScrollArea className="min-h-0 flex-1" hoverBarBig>
      <div className="mx-auto max-w-7xl space-y-3 px-6 pt-3 pb-6">
        <DetailHeader noteExport={noteExport} />
        <div className="grid grid-cols-1 gap-6 md:grid-cols-[minmax(0,4fr)_minmax(0,3fr)]">
          <aside>
            <LinkPreview />
          </aside>
          <div className="md:sticky md:top-3 md:h-[calc(100vh-12rem)]">
            <TranscriptColumn noteExport={noteExport} />
          </div>
        </div>
      </div>
      {noteExport.conflictDialog}
    </ScrollArea>
  )
}
