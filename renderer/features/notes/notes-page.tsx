import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useMediaStore } from '@renderer/store/media.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { NotebookText } from 'lucide-react'
import { useDeferredValue } from 'react'
import { NoteHeader } from './header/note-header'
import { NoteContent } from './layout/note-content'
import { NoteList } from './list/note-list'
import { useSideChoice } from './side-panel/side-options'
import { useNotePage } from './use-note-page'

const LIST_WIDTH = 'w-60 sm:w-64 md:w-76'

function EmptyState() {
  const t = useI18n()
  const isLoaded = useMediaStore((store) => store.mediaListLoadState === 'loaded')
  if (!isLoaded) return null
  return (
    <DialogEmptyState
      className="flex-1"
      icon={<NotebookText size={28} strokeWidth={1.5} />}
      title={t(I18nKey.common.noResult)}
      description={t(I18nKey.transcription.list.noNoteHint)}
    />
  )
}

export function NotePage() {
  const { isListMode, shouldAnimateModeSwitch, toggleLayoutMode, openNoteSide } = useNotePage()
  const sideChoice = useSideChoice()
  const hasMedia = useMediaStore((store) => store.media !== null)
  // The first note often arrives while another page is in use, which drawing it in one go would hold up.
  const isNoteDrawn = useDeferredValue(hasMedia)
  // Without a note there is no header, and so no button that could bring the list back.
  const isListShown = isListMode || !hasMedia

  return (
    <div className="flex size-full min-h-0">
      <div
        inert={!isListShown}
        className={cn(
          'shrink-0 overflow-hidden',
          isListShown ? LIST_WIDTH : 'w-0',
          shouldAnimateModeSwitch &&
            'transition-[width] duration-(--motion-duration-slow) ease-[cubic-bezier(0.65,0,0.35,1)]',
        )}
      >
        {/* The list keeps its width while its column folds, so that no row is laid out anew. */}
        <div className={cn('h-full border-r', LIST_WIDTH)}>
          <NoteList />
        </div>
      </div>
      <div className="flex min-w-0 flex-1 flex-col">
        {!hasMedia && <EmptyState />}
        {hasMedia && isNoteDrawn && (
          <>
            <NoteHeader onToggleList={toggleLayoutMode} />
            <NoteContent
              {...sideChoice}
              isListMode={isListMode}
              shouldAnimate={shouldAnimateModeSwitch}
              onOpenNoteSide={openNoteSide}
            />
          </>
        )}
      </div>
    </div>
  )
}
