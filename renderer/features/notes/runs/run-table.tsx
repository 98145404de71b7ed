/*
 * Shows the runs as a table with one row of buttons for each. A single list of columns describes
 * title, width and cell, and both the header and the body are drawn from it. The buttons hold no
 * state: they pass the run's id or its log to the callbacks of the parent, and the flags of the
 * row decide which of them appear and which are disabled.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { StatusButton } from '@renderer/components/button/status-button'
import { Badge } from '@renderer/components/display/badge'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@renderer/components/display/table'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { Check, CircleCheckBig, Eye, FileWarning, Trash2 } from 'lucide-react'
import type { ReactNode } from 'react'
import type { RunRow } from './use-run-history'

const { header, actions } = I18nKey.runningHistory

/**
 * The type asks for an entry for each status, so a new status without colours fails to compile.
 */
const STATUS_COLOURS: Record<RunRow['statusType'], string> = {
  failed: 'bg-destructive/10 text-destructive',
  finished: 'bg-success/10 text-success',
  running: 'bg-warning/10 text-warning',
  waiting: 'bg-primary/10 text-primary',
  unfinished: 'bg-muted text-muted-foreground',
}

interface RunActions {
  onView: (runId: number) => void
  onShowLog: (log: string) => void
  /**
   * Returns the promise, which the click handler passes on to its `StatusButton`.
   */
  onSelect: (runId: number) => Promise<void>
  onRemove: (runId: number) => Promise<void>
}

function RowActions({ row, onView, onShowLog, onSelect, onRemove }: RunActions & { row: RunRow }) {
  const t = useI18n()
  const { id, failedLog, isRunning, isCurrentSelected } = row
  // Viewing a run and using it both need its segments, and a run in progress may still change
  // them.
  const isUsable = row.hasTranscription && !isRunning
  // The buttons have the same labels in each row. This description tells a screen reader's user
  // which run a button belongs to.
  const description = [row.language, row.model, row.duration].join(', ')
  // The common props of the four buttons. The tooltip takes the text key itself, while
  // `aria-label` needs the translated text. `as const` keeps size and variant as exact values,
  // which the buttons' types ask for.
  const button = (tooltip: string) =>
    ({ size: 'icon', variant: 'ghost', tooltip, 'aria-label': t(tooltip), 'aria-description': description }) as const
  // The run in use can be neither chosen again nor deleted, so both buttons are absent there. A
  // running one cannot be deleted either. For example, an idle run that failed without a
  // transcript and is not in use shows view and use disabled, with its log and delete enabled.
  return (
    <div className="flex justify-end gap-0.5">
      <QmTooltipButton
        {...button(actions.view)}
        leftSection={<Eye size={16} />}
        disabled={!isUsable}
        onClick={() => onView(id)}
      />
      {failedLog && (
        <QmTooltipButton
          {...button(actions.copyFailedLog)}
          leftSection={<FileWarning size={16} />}
          disabled={isRunning}
          onClick={() => onShowLog(failedLog)}
        />
      )}
      {!isCurrentSelected && (
        <StatusButton
          {...button(actions.useTranscription)}
          leftSection={<CircleCheckBig size={16} />}
          disabled={!isUsable}
          onClick={() => onSelect(id)}
        />
      )}
      {!isCurrentSelected && !isRunning && (
        <QmTooltipButton
          {...button(I18nKey.common.delete)}
          className="hover:text-destructive"
          leftSection={<Trash2 size={16} />}
          onClick={() => onRemove(id)}
        />
      )}
    </div>
  )
}

/**
 * Everything but the rows is passed through to the buttons of each row.
 */
export function RunTable({ rows, ...runActions }: RunActions & { rows: RunRow[] }) {
  const t = useI18n()
  const inUse = <Check role="img" aria-label={t(I18nKey.common.inUse)} size={16} className="text-primary" />
  // The title is also the React key of the header and body cells, so no two columns may share one.
  // The widths add up to 100%, so a new column has to take its share from the others.
  const columns: [title: string, className: string, cell: (row: RunRow) => ReactNode][] = [
    [header.language, 'w-[16%]', ({ language }) => <TruncatedTooltipText text={language} tooltip={language} />],
    [header.model, 'w-[15%]', ({ model }) => <TruncatedTooltipText text={model} tooltip={model} />],
    [header.duration, 'w-[12%] tabular-nums', ({ duration }) => duration],
    [
      header.status,
      'w-[14%]',
      ({ status, statusType }) => (
        <Badge variant="transparent" className={STATUS_COLOURS[statusType]}>
          {status}
        </Badge>
      ),
    ],
    [header.useGPU, 'w-[12%]', ({ runtime }) => <Badge variant="outline">{runtime}</Badge>],
    [I18nKey.common.inUse, 'w-[12%]', ({ isCurrentSelected }) => (isCurrentSelected ? inUse : '-')],
    [header.actions, 'w-[19%] text-right', (row) => <RowActions row={row} {...runActions} />],
  ]
  // Both loops run over `columns` in the same order, which keeps each cell under its title. Rows
  // are keyed by run id, so removing one leaves the state of the others with their own runs.
  return (
    <Table>
      <TableHeader>
        <TableRow>
          {columns.map(([title, className]) => (
            <TableHead key={title} className={className}>
              {t(title)}
            </TableHead>
          ))}
        </TableRow>
      </TableHeader>
      <TableBody scrollable maxHeight="60vh">
        {rows.map((row) => (
          <TableRow key={row.id}>
            {columns.map(([title, className, cell]) => (
              <TableCell key={title} className={className}>
                {cell(row)}
              </TableCell>
            ))}
          </TableRow>
        ))}
      </TableBody>
    </Table>
  )
}
