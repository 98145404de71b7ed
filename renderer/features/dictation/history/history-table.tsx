/*
 * Lays out one page of dictations as a table, with buttons in each row to copy or delete the
 * entry. A single list of columns feeds both the header and the classes of the body cells, which
 * keeps the two in step. Copying is done here and hands its outcome to the button, while deleting
 * goes to the history store. The table holds no list of its own: a row goes when the caller passes
 * entries without it.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { StatusButton, type StatusResult } from '@renderer/components/button/status-button'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@renderer/components/display/table'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useDictationHistoryActionsSelector } from '@renderer/store/dictation/dictation-history.store'
import { formatDate } from '@renderer/utils/date'
import type { DictationHistory } from '@shared/dictation/history'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { Copy, Trash2 } from 'lucide-react'
import { useId } from 'react'

const texts = I18nKey.dictation.history

/**
 * The order counts: the header follows it, and the line below takes the classes by position. A
 * column that is added or moved must also be changed there and in `HistoryRow`.
 */
const COLUMNS = [
  { title: texts.number, className: 'w-14' },
  { title: texts.content, className: '' },
  { title: texts.model, className: 'w-32' },
  { title: texts.time, className: 'w-28' },
  { title: texts.actions, className: 'w-24 text-right' },
] as const
const [NUMBER, CONTENT, MODEL, TIME, ACTIONS] = COLUMNS.map(({ className }) => className)

/**
 * The dots come on top of `length`: with 50, a text of 60 characters becomes its first 50 and
 * three dots, while one of exactly 50 stays whole.
 */
const cut = (text: string, length: number) => (text.length > length ? `${text.slice(0, length)}...` : text)

/**
 * A failure is logged and turned into an error result instead of being thrown, so the button has a
 * message to show either way. The messages are text keys, not translated text.
 */
async function copy({ id, content, aiOutput }: DictationHistory): Promise<StatusResult> {
  try {
    // With an AI text both are copied, the dictated one first: `text 2` and `Dear Ann` are joined
    // by a blank line and the mark `AI: `. Without one, the content goes alone.
    await ipcAction.utils.clipboard(aiOutput ? `${content}\n\nAI: ${aiOutput}` : content)
    return { type: 'success', message: I18nKey.success.copySuccess }
  } catch (failure) {
    // The entry is named by its id; its text is not added to the log.
    OBS_LOGGER.error({
      event: 'dictation_history.copy',
      message: 'Failed to copy dictation content',
      context: { historyId: id },
      extra: { error: tryGetErrorMessage(failure) },
    })
    return { type: 'error', message: I18nKey.error.pleaseTryAgain }
  }
}

/** As much as a tooltip can hold. */
const WholeText = ({ text }: { text: string }) => <p className="line-clamp-12 whitespace-pre-line">{text}</p>

/**
 * The cell shows at most 50 characters of the content and 40 of the AI text, with a longer version
 * in the tooltip, but the copy button passes on the uncut entry. `number` is only the place in the
 * list; deleting goes by `entry.id`, as the two differ after a search or a deletion.
 */
function HistoryRow({ number, entry }: { number: number; entry: DictationHistory }) {
  const { removeHistory } = useDictationHistoryActionsSelector()
  const { content, aiOutput, model, createdAt } = entry
  // Both buttons point to the content through this id. Without it, a screen reader would hear the
  // same `Copy` and `Delete` in every row. `useId` keeps it unique among the rows.
  const contentId = useId()
  return (
    <TableRow className="h-11 *:py-1">
      <TableCell className={`${NUMBER} text-muted-foreground tabular-nums`}>{number}</TableCell>
      <TableCell className={CONTENT}>
        <TruncatedTooltipText id={contentId} text={cut(content, 50)} tooltip={<WholeText text={content} />} />
        {aiOutput && (
          <TruncatedTooltipText
            className="text-muted-foreground text-xs"
            text={`AI: ${cut(aiOutput, 40)}`}
            tooltip={<WholeText text={aiOutput} />}
          />
        )}
      </TableCell>
      <TableCell className={`${MODEL} text-muted-foreground text-xs`}>
        <TruncatedTooltipText text={model} tooltip={model} />
      </TableCell>
      <TableCell className={`${TIME} text-muted-foreground text-xs tabular-nums`}>
        {formatDate(createdAt, 'MM-DD HH:mm')}
      </TableCell>
      <TableCell className={ACTIONS}>
        <StatusButton
          size="icon"
          variant="ghost"
          className="size-8"
          tooltip={texts.copy}
          aria-describedby={contentId}
          leftSection={<Copy size={16} />}
          onClick={() => copy(entry)}
        />
        <QmTooltipButton
          size="icon"
          variant="ghost"
          className="size-8 text-destructive"
          tooltip={I18nKey.common.delete}
          aria-describedby={contentId}
          leftSection={<Trash2 size={16} />}
          onClick={() => removeHistory(entry.id)}
        />
      </TableCell>
    </TableRow>
  )
}

/** `firstNumber` is that of the first entry, which stands on a later page of a longer list. */
export function HistoryTable({ entries, firstNumber }: { entries: DictationHistory[]; firstNumber: number }) {
  const t = useI18n()
  // Numbers run on across pages: with `firstNumber` 11, the entry at index 2 is number 13. Rows
  // are keyed by entry id, so that after a deletion the state of a row's buttons stays with its
  // own entry.
  return (
    <Table>
      <TableHeader className="sticky top-0 z-1 bg-background">
        <TableRow>
          {COLUMNS.map(({ title, className }) => (
            <TableHead key={title} className={className}>
              {t(title)}
            </TableHead>
          ))}
        </TableRow>
      </TableHeader>
      <TableBody>
        {entries.map((entry, index) => (
          <HistoryRow key={entry.id} number={firstNumber + index} entry={entry} />
        ))}
      </TableBody>
    </Table>
  )
}
