import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { usePageActive } from '@renderer/components/layout/page-activity'
import { isDialogOpen } from '@renderer/components/notification/drag-lock'
import { Popover, PopoverContent, PopoverTrigger } from '@renderer/components/overlay/popover'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useMediaStore } from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import { Search } from 'lucide-react'
import { useRef, useState } from 'react'
import { useHotkeys } from 'react-hotkeys-hook'
import { SearchBar } from './search-bar'

interface SearchSegmentsProps {
  /** An open bar goes on working. */
  disabled?: boolean
  mediaId?: number
}

/** The bar stays while the user works in the rows beneath it. */
const IGNORED_DISMISSALS = ['outside-press', 'focus-out']

function SearchPopover({ disabled }: SearchSegmentsProps) {
  const title = useI18n()(I18nKey.transcription.header.searchAndReplace)
  const [isOpen, setIsOpen] = useState(false)
  const searchField = useRef<HTMLInputElement>(null)
  const isPageActive = usePageActive()
  const canOpen = useMediaStore(({ media }) => Boolean(media?.currentRunHistory)) && !disabled
  // The bar is drawn outside its page, and would stay over the next one.
  if (isOpen && !isPageActive) setIsOpen(false)

  // Off macOS both bindings name the same keys, so one press may call this twice.
  useHotkeys(
    'ctrl+f, mod+f',
    ({ repeat, target }) => {
      if (repeat) return
      // Whoever works in a row beneath the bar goes back to it. Closed, it would leave what follows to the row.
      if (isOpen && (target as HTMLElement).isContentEditable) searchField.current?.select()
      else setIsOpen(!isOpen)
    },
    {
      enabled: canOpen && isPageActive,
      preventDefault: true,
      // Else what is to be found would be typed into the row that has the cursor.
      enableOnFormTags: ['textbox'],
      enableOnContentEditable: true,
      // Behind a dialog, the bar would take its keys.
      ignoreEventWhen: isDialogOpen,
    },
    [isOpen],
  )

  return (
    <Popover
      open={isOpen}
      onOpenChange={(opens, details) =>
        IGNORED_DISMISSALS.includes(details.reason) ? details.cancel() : setIsOpen(opens)
      }
    >
      <PopoverTrigger
        disabled={!canOpen}
        render={<QmTooltipButton size="icon" variant="ghost" tooltip={title} leftSection={<Search size={16} />} />}
      />
      <PopoverContent align="end" aria-label={title} className="w-auto p-2">
        <SearchBar ref={searchField} onClose={() => setIsOpen(false)} />
      </PopoverContent>
    </Popover>
  )
}

/** The button that opens search and replace. Another note starts with the bar closed. */
export function SearchSegments({ disabled, mediaId }: SearchSegmentsProps) {
  return <SearchPopover key={mediaId} disabled={disabled} />
}
