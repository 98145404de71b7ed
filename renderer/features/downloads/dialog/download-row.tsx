/*
 * Draws one line of the downloads table, for live and past downloads alike. The lists work out
 * title, status and percentage and pass them in; the row only translates, picks the badge and
 * places the values. The column definitions are shared with the dialog's header, which keeps
 * headings and cells aligned.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Badge } from '@renderer/components/display/badge'
import { Progress } from '@renderer/components/display/progress'
import { TableCell, TableRow } from '@renderer/components/display/table'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useI18n } from '@renderer/components/text/use-i18n'
import type { DownloadCategory } from '@renderer/store/download/task'
import { I18nKey } from '@shared/i18n/keys'
import { CATEGORY_I18N_MAP, type DownloadStatusCode, STATUS_I18N_MAP, STATUS_VARIANT_MAP } from './labels'

/**
 * The header is built from the values in this order, while the cells below are written out by
 * hand, so a column that moves here must move in DownloadRow too. The file name has no width class
 * and is left what the others do not take. Labels serve as React keys in the header and must
 * differ from each other.
 */
export const COLUMNS = {
  name: { label: I18nKey.task.details.fileName, className: '' },
  category: { label: I18nKey.prompt.fields.category, className: 'w-29' },
  status: { label: I18nKey.task.details.status, className: 'w-31' },
  progress: { label: I18nKey.task.details.progress, className: 'w-44' },
  actions: { label: I18nKey.runningHistory.columns.actions, className: 'w-30' },
}

interface DownloadRowProps {
  title: string
  /**
   * Goes through the translation for the visible text, while the tooltip receives it as it came.
   */
  error?: string
  category: DownloadCategory
  status: DownloadStatusCode
  /**
   * Speed and time left, where known. Missing or empty, it shows as a dash.
   */
  details?: string
  /**
   * Printed and drawn as given, with neither rounding nor clamping here, so callers must pass a
   * whole number from 0 to 100.
   */
  percentage: number
  /** At most one of the two. */
  onCancel?: () => unknown
  /**
   * The action column shows two dashes when both callbacks are missing, as for a file that is
   * being processed.
   */
  onRetry?: () => unknown
}

export function DownloadRow({
  title,
  error,
  category,
  status,
  details,
  percentage,
  onCancel,
  onRetry,
}: DownloadRowProps) {
  const t = useI18n()
  // These stay keys, as QmButton takes a key for its label. The title goes along as the
  // description, since every row's button has the same name.
  const { cancel, retry } = I18nKey.download.actions
  return (
    <TableRow>
      <TableCell>
        <TruncatedTooltipText text={title} tooltip={title} className="font-medium" />
        {error && <TruncatedTooltipText text={t(error)} tooltip={error} className="text-destructive text-xs" />}
      </TableCell>
      <TableCell className={COLUMNS.category.className}>
        <Badge variant="outline" className="max-w-full px-1.5">
          <span className="truncate">{t(CATEGORY_I18N_MAP[category])}</span>
        </Badge>
      </TableCell>
      <TableCell className={COLUMNS.status.className}>
        <Badge variant={STATUS_VARIANT_MAP[status]} className="px-1.5">
          {t(STATUS_I18N_MAP[status])}
        </Badge>
      </TableCell>
      <TableCell className={COLUMNS.progress.className}>
        <div className="mb-1 flex justify-between gap-2 text-muted-foreground text-xs tabular-nums">
          <span className="truncate">{details || '-'}</span>
          <span>{percentage}%</span>
        </div>
        <Progress size="sm" value={percentage} aria-label={title} />
      </TableCell>
      <TableCell className={COLUMNS.actions.className}>
        {onCancel && (
          <QmButton size="xs" variant="careful" label={cancel} aria-description={title} onClick={onCancel} />
        )}
        {onRetry && <QmButton size="xs" variant="outline" label={retry} aria-description={title} onClick={onRetry} />}
        {!onCancel && !onRetry && <span className="text-muted-foreground">--</span>}
      </TableCell>
    </TableRow>
  )
}
