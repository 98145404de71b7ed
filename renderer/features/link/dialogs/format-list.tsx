/*
 * Shows formats as a group of radio buttons and hands the picked one back as a whole object. It
 * holds no state: the caller passes the chosen id and has to pass the new one after a pick. The
 * same id serves as React key, radio value and lookup key, so it must be unique within one list.
 */
import { RadioGroup, RadioGroupItem } from '@renderer/components/choice/radio-group'
import { Badge } from '@renderer/components/display/badge'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkMediaFormat } from '@shared/link/task'
import { humanFileSize } from '@shared/utils/file-size'
import { useId } from 'react'
import { buildDisplayName, formatBitrate } from './format-choice'

interface FormatListProps {
  label: string
  /** As they would be downloaded. Absent while the site is asked for them. */
  formats: LinkMediaFormat[] | undefined
  /**
   * Undefined while nothing is chosen, in which case no row is highlighted.
   */
  chosenId: string | undefined
  onChoose: (format: LinkMediaFormat) => void
}

function FormatOptionItem({ format, isChosen }: { format: LinkMediaFormat; isChosen: boolean }) {
  const t = useI18n()
  // Ties the label to its radio button, so that a click anywhere on the row selects it.
  const id = useId()
  // Stands in for an empty extension and for a size that is missing or 0. A missing bitrate is
  // simply left out, together with its dot.
  const unknown = t(I18nKey.common.unknown)
  return (
    <label
      htmlFor={id}
      className={cn(
        'qm-motion-highlight flex cursor-pointer items-center gap-3 rounded-lg border px-3 py-2 text-sm hover:bg-accent',
        isChosen && 'border-primary bg-primary/10 hover:bg-primary/10',
      )}
    >
      <RadioGroupItem id={id} value={format.formatId} />
      <Badge variant="secondary" className="w-14 justify-center">
        {format.ext.toUpperCase() || unknown}
      </Badge>
      <span className="min-w-0 flex-1 truncate">{buildDisplayName(format, t)}</span>
      <span className="text-muted-foreground text-xs tabular-nums">
        {format.filesize ? humanFileSize(format.filesize) : unknown}
        {Boolean(format.tbr) && ` • ${formatBitrate(format.tbr ?? 0)}`}
      </span>
    </label>
  )
}

/**
 * The default keeps the group's value a string even before a choice, so it stays controlled from
 * the first render on.
 */
export function FormatList({ label, formats, chosenId = '', onChoose }: FormatListProps) {
  const t = useI18n()
  const { progress, emptyData } = I18nKey.linkTranscription
  // Undefined means that the answer is still awaited and shows the recognizing text; an empty
  // array is an answer without formats and shows the empty text.
  if (!formats?.length) return <DialogEmptyState title={t(formats ? emptyData : progress.recognizing)} />
  return (
    <RadioGroup
      aria-label={t(label)}
      className="flex flex-col gap-1.5"
      value={chosenId}
      onValueChange={(id) => {
        // The group reports only an id, while the caller needs the format with its audio partner,
        // so it is looked up in the list that was rendered. An id that is not in it is ignored.
        const format = formats.find(({ formatId }) => formatId === id)
        if (format) onChoose(format)
      }}
    >
      {formats.map((format) => (
        <FormatOptionItem key={format.formatId} format={format} isChosen={format.formatId === chosenId} />
      ))}
    </RadioGroup>
  )
}
