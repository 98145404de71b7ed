import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useMediaStore } from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import { PanelLeft } from 'lucide-react'

export function NoteHeader({ onToggleList }: { onToggleList: () => void }) {
  const name = useMediaStore((store) => store.media?.name)
  return (
    <div className="flex h-12 shrink-0 items-center gap-2 border-b px-2">
      <QmTooltipButton
        size="icon"
        variant="ghost"
        tooltip={I18nKey.transcription.list.toggleList}
        leftSection={<PanelLeft size={16} />}
        onClick={onToggleList}
      />
      <h1 className="truncate font-semibold text-sm">{name}</h1>
    </div>
  )
}
