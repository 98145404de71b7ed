/*
 * Takes pasted text, shows what links it contains and creates transcription tasks from them. The
 * links, complaints and readiness are derived from the text on each drawing, so the text is the
 * only copy of the input. A start first makes sure that the downloader is installed. If it is not,
 * the start is remembered in a ref, the installer opens, and the event for a finished download
 * runs the start again. After success the page changes and the sent text is taken out of the box.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ROUTER_PATH } from '@renderer/config/router-path'
import { useListenIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { useLinkTranscriptionActionsSelector } from '@renderer/store/link.store'
import { useYtDlpActionsSelector, useYtDlpStore } from '@renderer/store/ytdlp.store'
import { cn } from '@renderer/utils/cn'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { Link, X } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { navigate } from 'wouter/use-browser-location'
import { readPastedLinks } from './validate-links'

/** A press on one of the buttons also takes the focus from the text. */
const COLLAPSE_DELAY_MS = 150
/**
 * Limits only what is drawn. A fourth error is not shown but still keeps the start button
 * disabled.
 */
const SHOWN_ERRORS = 3

const { linkTranscription: TEXTS } = I18nKey

/** Answers whether links can be fetched. Else the installation is offered. */
async function ensureDownloaderIsReady(isJustInstalled: boolean): Promise<boolean> {
  // A snapshot from before any loading, which is why the status is read from the store again
  // below. If loading fails, refreshing is tried, and if that fails too the error goes on to the
  // caller.
  const { status, actions } = useYtDlpStore.getState()
  // The status at hand may still be the one from before the installation.
  if (!status || isJustInstalled) await actions.loadStatus().catch(actions.refreshStatus)
  if (useYtDlpStore.getState().status?.installed) return true
  void actions.refreshStatus().catch(() => {})
  actions.openModal('install')
  return false
}

/** Where links are pasted. On the home page it is one line until it is used; `forceExpanded` keeps it open. */
export function LinkTranscriptionInput({ forceExpanded = false }: { forceExpanded?: boolean }) {
  const t = useI18n()
  const adviceId = useId()
  const { createTask } = useLinkTranscriptionActionsSelector()
  const downloader = useYtDlpStore((store) => store.status)
  const { openModal } = useYtDlpActionsSelector()
  const [text, setText] = useState('')
  const [isLoading, setIsLoading] = useState(false)
  const [isOpened, setIsOpened] = useState(false)
  /** A start that waits for the downloader to be installed. */
  const isStartPending = useRef(false)
  const collapsing = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(collapsing.current), [])

  const { links, errors, duplicates, isReady } = readPastedLinks(text, t)
  const isExpanded = forceExpanded || isOpened

  function clear() {
    setText('')
    setIsOpened(false)
  }

  function collapseSoon() {
    clearTimeout(collapsing.current)
    // Text that is blank after trimming counts as unused. The delay lets a press on a button land
    // before the box changes its height.
    if (!text.trim()) collapsing.current = setTimeout(() => setIsOpened(false), COLLAPSE_DELAY_MS)
  }

  async function start(isJustInstalled = false) {
    // The event for a finished installation also leads here, past the disabled button, so the
    // conditions are checked again.
    if (!isReady || isLoading) return
    setIsLoading(true)
    try {
      // Each start that gets this far sets the mark anew, so a run that finds the downloader ready
      // also clears the mark of an earlier one. The early return still passes through `finally`,
      // which ends the loading state.
      isStartPending.current = !(await ensureDownloaderIsReady(isJustInstalled))
      if (isStartPending.current) return
      const taskIds = await createTask(links)
      // `links` has no repeats left, so the original count adds them back: five pasted links with
      // two repeats give 3 + 2 = 5.
      OBS_LOGGER.debug({
        event: 'link.transcription.start',
        message: 'Link transcription session created',
        context: { sessionId: taskIds, originalCount: links.length + duplicates, uniqueCount: links.length },
      })
      // Reached only after the tasks were created, so a failed start keeps its text. If `A` was
      // sent and the box holds `A` and `B` on two lines by now, removing `A` leaves `B`.
      navigate(ROUTER_PATH.LinkTranscription)
      // Links that were pasted meanwhile stay.
      setText((latest) => latest.replace(text, '').trimStart())
      setIsOpened(false)
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'link.transcription.start', message: 'Failed to start link transcription', extra })
      // A full disk is the one failure named to the user as such; any other gets the general
      // message, with its details in the log.
      sendError(extra.error === I18nKey.error.diskFull ? extra.error : TEXTS.startFailed)
    } finally {
      setIsLoading(false)
    }
  }

  // Finished downloads that no start is waiting for are ignored.
  useListenIPC(IpcMainSendType.YtDlpDownloadFinish, () => {
    if (isStartPending.current) void start(true)
  })

  /** An installation that is asked for here starts nothing afterwards. */
  function openInstaller(mode: 'install' | 'update') {
    // An earlier start may have left the mark set. Left so, the finish event would create tasks
    // that this press did not ask for.
    isStartPending.current = false
    openModal(mode)
  }

  // The text for one link is also picked for none, but the count is drawn only when the input is
  // ready, which takes at least one link.
  const count =
    links.length > 1 ? t(TEXTS.linkCount.foundMultiple, { count: links.length }) : t(TEXTS.linkCount.foundOne)
  return (
    <section className="w-full space-y-2">
      <div className="rounded-xl border border-input bg-card p-2 focus-within:border-primary">
        <div className="flex flex-wrap items-start gap-2">
          <Link size={16} className="mt-2.5 ml-1 shrink-0 text-muted-foreground" />
          <textarea
            className={cn(
              'min-w-40 flex-1 resize-none bg-transparent px-1 py-2 text-sm leading-5 outline-none transition-[height] duration-200 placeholder:text-muted-foreground',
              isExpanded ? 'h-20 overflow-y-auto' : 'h-9 overflow-hidden whitespace-nowrap',
            )}
            spellCheck={false}
            aria-label={t(TEXTS.inputPlaceholderMultiple)}
            aria-describedby={adviceId}
            placeholder={t(TEXTS.inputPlaceholderMultiple)}
            value={text}
            onChange={(event) => setText(event.target.value)}
            onFocus={() => {
              // Focus that comes back within 150 ms, say after 100, must cancel the pending fold,
              // or the box would close while in use.
              clearTimeout(collapsing.current)
              setIsOpened(true)
            }}
            onBlur={collapseSoon}
          />
          <div className="flex flex-wrap items-center gap-1.5 pt-0.5">
            {isReady && (
              <QmTooltipButton
                size="icon"
                variant="ghost"
                tooltip={I18nKey.common.clear}
                leftSection={<X size={14} />}
                onClick={clear}
              />
            )}
            {downloader?.installed === false && (
              <QmButton
                size="sm"
                variant="outline"
                label={TEXTS.settings.downloadEngine}
                onClick={() => openInstaller('install')}
              />
            )}
            {downloader?.updateAvailable && (
              <QmButton
                size="sm"
                variant="outline"
                label={TEXTS.settings.updateEngine}
                onClick={() => openInstaller('update')}
              />
            )}
            <QmButton
              size="sm"
              variant={isReady ? 'default' : 'secondary'}
              label={TEXTS.startTranscription}
              disabled={!isReady}
              loading={isLoading}
              onClick={() => start()}
            />
          </div>
        </div>
        {isExpanded && (
          <div id={adviceId} aria-live="polite" className="px-1 text-xs empty:hidden">
            {isReady && (
              <p className="pt-1 text-muted-foreground">
                {count}
                {duplicates > 0 && (
                  <span className="text-warning"> • {t(TEXTS.linkCount.duplicateRemoved, { count: duplicates })}</span>
                )}
              </p>
            )}
            {errors.slice(0, SHOWN_ERRORS).map((error) => (
              <p key={error} className="break-all pt-1 text-destructive">
                {error}
              </p>
            ))}
          </div>
        )}
      </div>
      {isExpanded && (
        <div className="space-y-0.5 px-3 text-muted-foreground text-xs">
          <p>
            {t(TEXTS.supportedPlatforms.title)}: {t(TEXTS.supportedPlatforms.description)}
          </p>
          <p>{t(TEXTS.supportedPlatforms.onlyFirst)}</p>
        </div>
      )}
    </section>
  )
}
