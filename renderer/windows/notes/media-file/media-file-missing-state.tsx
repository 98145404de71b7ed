/*
 * Shows a warning that the file was not found, with a button for linking it again. The status role
 * lets screen readers announce it without moving the focus. It takes its size from its parent, and
 * the click event is not passed on to onRebindFile.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { Link, TriangleAlert } from 'lucide-react'

/** Fills the player's place, be that a strip or a picture's frame. */
export function MediaFileMissingState({ onRebindFile }: { onRebindFile: () => unknown }) {
  const t = useI18n()
  return (
    <div
      role="status"
      className="flex size-full items-center justify-center gap-2.5 bg-warning/10 px-4 py-2 text-warning text-xs"
    >
      <TriangleAlert size={16} className="shrink-0" />
      <p className="min-w-0">{t(I18nKey.common.fileNotFoundTooltip)}</p>
      <QmButton
        size="xs"
        variant="outline"
        label={I18nKey.common.rebindFile}
        leftSection={<Link size={14} />}
        onClick={() => onRebindFile()}
      />
    </div>
  )
}
