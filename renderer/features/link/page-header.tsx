/*
 * Draws the bar at the top of the link page: task counts while a link is selected, the state of
 * yt-dlp, a button that checks for its update and one for the settings. The parts share no props
 * and read the stores themselves. A check refreshes the status in the store, from which the
 * version text and the dot on the button are drawn, and opens the update dialog if an update is
 * available.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { hasYtDlpProcessActiveTasks, useYtDlpDataSelector, useYtDlpStore } from '@renderer/store/ytdlp.store'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { SettingTabType } from '@shared/types/enums'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { RefreshCw, Settings } from 'lucide-react'
import { TONE_BADGE_CLASSES } from './task/status'

const { linkTranscription: TEXTS } = I18nKey
/**
 * One shared array: a selector that returned a new `[]` would give a different result at each call
 * and cause needless renders.
 */
const NO_TASKS: LinkTranscriptionTask[] = []
const ENDED = [Status.Completed, Status.Cancelled, Status.Error]

/** While one link is shown, these tell of all the others. */
function Counters() {
  const t = useI18n()
  // With no link selected the list is empty, so each count is 0 and no badge is drawn.
  const activeTasks = useLinkTranscriptionStore((store) => (store.selectedTask ? store.activeTasks : NO_TASKS))
  const countOf = (test: (status: Status) => boolean) => activeTasks.filter(({ status }) => test(status)).length
  // The counters overlap, as a downloading task is also in progress. One task downloading, one
  // transcribing and one failed give 2, 1 and 1.
  const counters = [
    [TEXTS.stats.inProgress, countOf((status) => !ENDED.includes(status)), 'primary'],
    [TEXTS.status.downloading, countOf((status) => status === Status.Downloading), 'info'],
    [TEXTS.status.error, countOf((status) => status === Status.Error), 'destructive'],
  ] as const
  return counters.map(
    ([label, count, tone]) =>
      count > 0 && (
        <Badge key={label} variant="transparent" shape="pill" className={TONE_BADGE_CLASSES[tone]}>
          {t(label)} <span className="tabular-nums">{count}</span>
        </Badge>
      ),
  )
}

function DownloaderVersion() {
  const t = useI18n()
  const status = useYtDlpStore((store) => store.status)
  // Until a status has arrived, neither a version nor "not installed" can be claimed.
  if (!status) return null
  const { installed, installedVersion, updateAvailable } = status
  return (
    <span className="flex items-center gap-2 text-muted-foreground text-xs">
      {installed ? `yt-dlp v${installedVersion || '--'}` : `yt-dlp · ${t(TEXTS.settings.engineNotInstalled)}`}
      {updateAvailable && (
        <>
          {status.latestVersion && <span>→ v{status.latestVersion}</span>}
          <Badge variant="transparent" className={TONE_BADGE_CLASSES.warning}>
            {t(TEXTS.settings.updateAvailable)}
          </Badge>
        </>
      )}
    </span>
  )
}

export function PageHeader() {
  const { status, isCheckingUpdates } = useYtDlpDataSelector()
  // The selector gives the answer and not the tasks, so progress updates that leave it the same do
  // not redraw the header.
  const isBlocked = useLinkTranscriptionStore((store) => hasYtDlpProcessActiveTasks(store.activeTasks))
  const { openSettingModal } = useWindowActionsSelector()

  async function checkForUpdates() {
    const { actions } = useYtDlpStore.getState()
    // A failed refresh is swallowed, so the click leaves no unhandled rejection; the next line
    // then goes by the status already in the store.
    await actions.refreshStatus().catch(() => {})
    // Read again after the await, because the `status` of this render dates from before the
    // refresh.
    if (useYtDlpStore.getState().status?.updateAvailable) actions.openModal('update')
  }

  return (
    <div data-dragable className="flex h-12 shrink-0 items-center gap-2 border-b px-6">
      <Counters />
      <DownloaderVersion />
      <div data-no-dragable className="ml-auto flex items-center gap-1">
        <span className="relative">
          <QmTooltipButton
            size="icon"
            variant="ghost"
            tooltip={isBlocked ? TEXTS.settings.engineUpdateBlockedByActiveTask : TEXTS.settings.checkUpdates}
            disabled={isCheckingUpdates || isBlocked}
            leftSection={<RefreshCw size={16} />}
            onClick={checkForUpdates}
          />
          {status?.updateAvailable && (
            <span className="pointer-events-none absolute top-1 right-1 size-1.5 rounded-full bg-destructive" />
          )}
        </span>
        <QmTooltipButton
          size="icon"
          variant="ghost"
          tooltip={I18nKey.app.settingNav}
          leftSection={<Settings size={16} />}
          onClick={() => openSettingModal(SettingTabType.LinkTranscription)}
        />
      </div>
    </div>
  )
}
