/*
 * Puts together the overview page: link input, toolbar, list of cards and the dialogs a task may
 * open. The toolbar writes view, filter, search and order into the link store; `useShownTasks`
 * reads them back and combines them with the active and the stored tasks into rows, and
 * `EmptyOverview` reads the same choice to say why there are none. Clicks on a card come back to
 * `OverviewPanel`, which passes them to the store, the dialogs or the task commands.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { OVERVIEW_SORT_OPTIONS, type OverviewHistoryStatusFilter } from '@renderer/store/link/task-list'
import {
  useLinkTranscriptionActionsSelector,
  useLinkTranscriptionStore,
  useLinkViewSelector,
} from '@renderer/store/link.store'
import { useLinkTranscriptionHistoryStore } from '@renderer/store/link-history.store'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { ArrowDownUp, Link, Search } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { useTaskDialogs } from '../dialogs/use-task-dialogs'
import { LinkTranscriptionInput } from '../input/link-input'
import { useTaskCommands } from '../task/use-task-commands'
import { addActiveCards, buildStoredCards, chooseShownTasks, type TaskCardData } from './shown-tasks'
import { TaskList } from './task-list'

const { linkTranscription: TEXTS, common } = I18nKey

const VIEWS = [
  { value: 'running', label: TEXTS.overview.runningTasks },
  { value: 'history', label: TEXTS.overview.historyTasks },
] as const

const SORT_OPTIONS = OVERVIEW_SORT_OPTIONS.map((value) => ({ value, label: TEXTS.sort[value] }))

/**
 * `skippedTranscription` is no status of its own: it picks the completed tasks that left
 * transcription out, and these show under `completed` too.
 */
const STATUS_CHIPS: [OverviewHistoryStatusFilter, string][] = [
  ['all', TEXTS.overview.historyStatusAll],
  ['completed', TEXTS.status.completed],
  ['cancelled', TEXTS.status.cancelled],
  ['error', TEXTS.status.error],
  ['skippedTranscription', TEXTS.status.skippedTranscription],
]

function StatusChips() {
  const chosen = useLinkViewSelector().overviewHistoryStatusFilter
  const { setOverviewHistoryStatusFilter } = useLinkTranscriptionActionsSelector()
  return (
    <div className="flex flex-wrap gap-1.5">
      {STATUS_CHIPS.map(([value, label]) => (
        <QmButton
          key={value}
          size="badge"
          variant={value === chosen ? 'secondary' : 'ghost'}
          aria-pressed={value === chosen}
          label={label}
          onClick={() => setOverviewHistoryStatusFilter(value)}
        />
      ))}
    </div>
  )
}

function Toolbar() {
  const { overviewFilterType, overviewSortOption, overviewSearchQuery } = useLinkViewSelector()
  const actions = useLinkTranscriptionActionsSelector()
  // Frozen at the first render: typing writes to the store, and `initialValue` would otherwise
  // change along with the text. Since the store holds the query, the field shows it again when the
  // toolbar is mounted anew.
  const [initialQuery] = useState(overviewSearchQuery)
  // In the running view the chips are hidden but their choice stays in the store;
  // `chooseShownTasks` ignores it there.
  return (
    <div className="space-y-2">
      <div className="flex items-center gap-2">
        <QmSegmentedControl
          hideLabel
          label={TEXTS.overview.taskList}
          size="xs"
          fullwidth={false}
          data={VIEWS}
          value={overviewFilterType}
          onChange={actions.setOverviewFilterType}
        />
        <div className="ml-auto w-56">
          <QmTextInput
            className="h-8"
            placeholder={common.search}
            startIcon={<Search size={14} />}
            initialValue={initialQuery}
            onChange={actions.setOverviewSearchQuery}
          />
        </div>
        <QmDropdownMenu
          radioMode
          options={SORT_OPTIONS}
          value={overviewSortOption}
          onValueChange={actions.setOverviewSortOption}
          icon={<ArrowDownUp size={16} />}
          tooltip={common.sort.label}
        />
      </div>
      {overviewFilterType === 'history' && <StatusChips />}
    </div>
  )
}

function useShownTasks(): TaskCardData[] {
  const untitled = useI18n()(common.untitled)
  // Drawn when there is time: many tasks may change at once, and the history may be long.
  const activeTasks = useDeferredValue(useLinkTranscriptionStore((store) => store.activeTasks))
  const choice = useLinkViewSelector()
  const storedTasks = useLinkTranscriptionHistoryStore((store) => store.tasks)
  // Three steps, each remembered by itself. When a download moves from 40% to 41%, `activeTasks`
  // is a new array, so the cards are merged and chosen again, but the stored ones are not rebuilt.
  const storedCards = useMemo(() => buildStoredCards(storedTasks, untitled), [storedTasks, untitled])
  const cards = useMemo(() => addActiveCards(storedCards, activeTasks, untitled), [storedCards, activeTasks, untitled])
  // Taken apart so that the last step depends on the four values it uses and not on the identity
  // of `choice`.
  const { overviewFilterType, overviewHistoryStatusFilter, overviewSearchQuery, overviewSortOption } = choice
  return useMemo(
    () =>
      chooseShownTasks(cards, {
        filterType: overviewFilterType,
        statusFilter: overviewHistoryStatusFilter,
        searchQuery: overviewSearchQuery,
        sortOption: overviewSortOption,
      }),
    [cards, overviewFilterType, overviewHistoryStatusFilter, overviewSearchQuery, overviewSortOption],
  )
}

function EmptyOverview() {
  const t = useI18n()
  const choice = useLinkViewSelector()
  const isHistory = choice.overviewFilterType === 'history'
  // The status filter counts only in the history view, as in `chooseShownTasks`. With `error`
  // chosen there and no search, switching to an empty running view says that there is no active
  // session, not that nothing was found.
  const isNarrowed = choice.overviewSearchQuery !== '' || (isHistory && choice.overviewHistoryStatusFilter !== 'all')
  const [title, description] = isHistory ? [TEXTS.noHistory] : [TEXTS.noActiveSession, TEXTS.batch.selectHint]
  return (
    <DialogEmptyState
      className="h-full"
      icon={<Link size={28} strokeWidth={1.5} />}
      title={t(isNarrowed ? TEXTS.noSearchResults : title)}
      description={isNarrowed || !description ? undefined : t(description)}
    />
  )
}

/** Where links are pasted and followed. */
export function OverviewPanel() {
  const shown = useShownTasks()
  const { setSelectedTask, retryHistoryTask } = useLinkTranscriptionActionsSelector()
  // The dialogs come first because the commands need `openParams`. The returned `dialogs` must
  // stay in the output below for a question to appear.
  const { openParams, openQuestionOf, dialogs } = useTaskDialogs()
  const commands = useTaskCommands(openParams)

  async function answer({ activeTask, id }: TaskCardData) {
    try {
      // A card from the history alone has no active task, so `retryHistoryTask` must bring one
      // back first. It is awaited inside the `try`, so a rejection ends in the message and no
      // dialog opens.
      openQuestionOf(activeTask ?? (await retryHistoryTask(id)))
    } catch {
      sendError(TEXTS.operationErrors.restoreTaskFailed)
    }
  }

  // The active record wins when a card has both. `cardOf` makes no card with both missing, so
  // `historyTask` is set in the other case.
  const open = ({ activeTask, historyTask }: TaskCardData) =>
    activeTask ? setSelectedTask(activeTask, 'active') : setSelectedTask(historyTask, 'history')

  // These handlers are new functions at each render, which `TaskList` evens out. Cancelling does
  // nothing for a card without an active task.
  return (
    <div className="mx-auto flex min-h-0 w-full max-w-4xl flex-1 flex-col gap-4 px-6 pt-6">
      <LinkTranscriptionInput forceExpanded />
      <Toolbar />
      <div className="-mr-3 min-h-0 flex-1">
        {shown.length > 0 ? (
          <TaskList
            cards={shown}
            onOpen={open}
            onAnswer={answer}
            onRetry={({ info }) => commands.retry(info)}
            onCancel={({ activeTask }, type) => activeTask && commands.cancel(activeTask, type)}
            onDelete={({ id }) => commands.remove(id)}
          />
        ) : (
          <EmptyOverview />
        )}
      </div>
      {dialogs}
    </div>
  )
}
