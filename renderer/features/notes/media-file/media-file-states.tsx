/*
 * Shows a short notice in place of a media file that is missing or cannot be played, with a button
 * to choose another file. Both exported states supply an icon, a text key and colours to one
 * shared layout, and leave the rebinding itself to the caller.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import type { Unplayable } from '@renderer/components/player/player-session'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { Info, Link, type LucideIcon, TriangleAlert } from 'lucide-react'

interface StateProps {
  /**
   * The result is ignored, so an async function fits too; it has to handle its own failures.
   */
  onRebindFile: () => unknown
  className?: string
}

function FileState({ icon: Icon, text, onRebindFile, className }: StateProps & { icon: LucideIcon; text: string }) {
  const t = useI18n()
  // The `status` role lets screen readers announce the notice when it appears, without moving the
  // focus.
  return (
    <div role="status" className={cn('flex items-center justify-center gap-2.5 px-4 py-2 text-xs', className)}>
      <Icon size={16} className="shrink-0" />
      <p className="min-w-0">{t(text)}</p>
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

/** Fills the picture's frame. */
export function MediaFileMissingState({ onRebindFile }: Pick<StateProps, 'onRebindFile'>) {
  return (
    <FileState
      icon={TriangleAlert}
      text={I18nKey.common.fileNotFoundTooltip}
      className="size-full bg-warning/10 text-warning"
      onRebindFile={onRebindFile}
    />
  )
}

/** No warning: more kinds of file can be transcribed than played, and nothing is wrong with such a note. */
export function MediaFileUnplayableState({ what, className, onRebindFile }: StateProps & { what: Unplayable }) {
  // `what` indexes the texts directly, so each kind of `Unplayable` needs an entry of its own
  // there.
  return (
    <FileState
      icon={Info}
      text={I18nKey.transcription.unplayable[what]}
      className={cn('shrink-0 bg-muted text-muted-foreground', className)}
      onRebindFile={onRebindFile}
    />
  )
}
