/*
 * Fills the window with a dialog that carries the user from starting a benchmark to reading its
 * result. All state of a run comes from the single usePerformanceBenchmarkFlow call in
 * PerformanceBenchmark; the header, banners, ring and result panel receive that flow object
 * instead of calling the hook themselves, so they agree on the step. The step, 'start', 'running'
 * or 'result', decides which texts, buttons and panels appear. Whether the dialog is open is kept
 * in the windows store, so closing means writing to that store.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '@renderer/components/dialog/dialog'
import { Badge } from '@renderer/components/display/badge'
import { WindowsTitleBar } from '@renderer/components/layout/windows-title-bar'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { useModalDataSelector, useWindowActionsSelector } from '@renderer/store/windows.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import { RotateCcw } from 'lucide-react'
import type { ReactNode } from 'react'
import { type BenchmarkFlow, usePerformanceBenchmarkFlow } from '../run/use-benchmark-flow'
import { PerformanceBenchmarkRadialStatus } from './radial-status'
import { Recommendation, ResultPanel } from './result-panel'

const { actions, modal, radial, resultPage, running, startPage } = I18nKey.performanceBenchmark

interface HeaderProps {
  flow: BenchmarkFlow
  /**
   * True if the benchmark was opened from onboarding. It adds a badge, and in the result step it
   * replaces the close button with one that enters the app.
   */
  isOnboarding: boolean
  onClose: () => unknown
  onStop: () => unknown
}

/**
 * Exactly one button besides the title bar is drawn in each step: stop while running, enter the
 * app after an onboarding result, close otherwise. Enter and close both call onClose and differ
 * only in label and look.
 */
function WorkbenchHeader({ flow, isOnboarding, onClose, onStop }: HeaderProps) {
  const t = useI18n()
  const { step, recommendationSummary } = flow
  // All three entries are built on each render before the step picks one, so each must be
  // computable in any step; hence the optional access to recommendationSummary. Titles stay keys
  // until they are drawn, but descriptions are translated here, because the one for the result may
  // come from the summary as finished text. A running step with an error takes the general modal
  // texts.
  const texts = {
    start: { title: startPage.title, description: t(startPage.description) },
    running: flow.error
      ? { title: modal.title, description: t(modal.description) }
      : { title: running.title, description: t(radial.runningDescription) },
    result: { title: resultPage.title, description: recommendationSummary?.description ?? t(resultPage.description) },
  }[step]
  return (
    <header
      data-dragable
      data-dragable-when-locked="true"
      className={cn('flex shrink-0 items-start gap-6 border-b py-3 pr-1.5 pl-6', CONFIG.isMac && 'pt-9')}
    >
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <p className="truncate font-semibold text-base">{t(texts.title)}</p>
          {isOnboarding && <Badge variant="outline">{t(modal.onboarding)}</Badge>}
        </div>
        <p className="line-clamp-2 max-w-3xl text-muted-foreground text-xs">{texts.description}</p>
      </div>
      <div data-no-dragable className="flex items-center gap-3">
        {step === 'running' && <QmButton size="sm" variant="outline" label={actions.stopBenchmark} onClick={onStop} />}
        {step === 'result' && isOnboarding && <QmButton size="sm" label={actions.enterApp} onClick={onClose} />}
        {/* A cross would stand beside that of the window, which ends the application. */}
        {step !== 'running' && !(step === 'result' && isOnboarding) && (
          <QmButton size="sm" variant="outline" label={actions.close} onClick={onClose} />
        )}
        <WindowsTitleBar />
      </div>
    </header>
  )
}

const Banner = ({
  role,
  className,
  children,
}: {
  /**
   * Screen readers announce an alert at once, while a status waits until they are idle. Only the
   * error is urgent enough for the first.
   */
  role: 'alert' | 'status'
  className: string
  children: ReactNode
}) => (
  <div role={role} className={cn('flex shrink-0 items-center gap-4 px-6 py-2.5 text-sm', className)}>
    {children}
  </div>
)

/**
 * The banners do not exclude each other: an error and a notice show in any step, the preflight
 * risk only before the start. The button on the error calls retryInit, whereas the one with the
 * same label in the result panel calls resetToStart.
 */
function Banners({ flow }: { flow: BenchmarkFlow }) {
  const { error, step, preflightRisk, notice, retryInit } = flow
  return (
    <>
      {error && (
        <Banner role="alert" className="bg-destructive/10 text-destructive">
          <p className="wrap-anywhere min-w-0 flex-1">{error}</p>
          <QmButton
            size="sm"
            variant="outline"
            label={radial.retest}
            leftSection={<RotateCcw size={14} />}
            onClick={retryInit}
          />
        </Banner>
      )}
      {step === 'start' && preflightRisk && (
        <Banner role="status" className="bg-warning/10">
          <p>
            <strong className="font-medium">{preflightRisk.title}</strong> {preflightRisk.description}
          </p>
        </Banner>
      )}
      {notice && (
        <Banner role="status" className="bg-warning/10">
          <p>{notice}</p>
        </Banner>
      )}
    </>
  )
}

/** The benchmark, over the whole window. It is stopped by its own button only, never by a slip. */
export function PerformanceBenchmark() {
  const t = useI18n()
  const confirm = useConfirm()
  const { performanceBenchmarkModal: isOpen, performanceBenchmarkEntrySource: entry } = useModalDataSelector()
  const { setPerformanceBenchmarkModal, openSettingModal } = useWindowActionsSelector()
  // A hook has to be called on every render, open or not, so the flow is told through enabled
  // whether the dialog is showing.
  const flow = usePerformanceBenchmarkFlow({ enabled: isOpen })
  const { step, preflightRisk, performanceScore } = flow
  // Writes nothing but the store's flag; the flow learns of it through enabled on the next render.
  const close = () => setPerformanceBenchmarkModal(false)

  // Without a preflight risk the run starts directly. With one, the user is asked first, and a
  // refusal leaves the flow untouched.
  async function start() {
    // With no risk this is the falsy value itself, which the check below relies on. The const
    // assertion keeps the variant a literal type; in an object held by a variable it would widen
    // to string.
    const risk = preflightRisk && {
      title: preflightRisk.title,
      body: preflightRisk.description,
      actionButton: preflightRisk.confirmLabel,
      actionButtonVariant: 'destructive' as const,
    }
    if (!risk || (await confirm(risk))) await flow.startBenchmark()
  }

  // Nothing is stopped until the user has confirmed. Title, body and button are handed over as
  // i18n keys here, while start hands over the texts of the risk.
  async function stop() {
    const { title, body, action: actionButton } = modal.confirmStop
    if (await confirm({ title, body, actionButton, actionButtonVariant: 'destructive' })) await flow.stopBenchmark()
  }

  // The benchmark covers the whole window, so it is closed before the settings are opened.
  function openCudaSettings() {
    close()
    openSettingModal(SettingTabType.Transcription)
  }

  // The dialog's own title and description are visually hidden, since the header draws ones that
  // change with the step, but they still name the dialog for screen readers. On the ring,
  // statusLabel must come after the spread of flow to win over the label in it; that is how the
  // text of a download takes its place.
  return (
    <Dialog
      open={isOpen}
      disablePointerDismissal
      onOpenChange={(opened, { reason, cancel }) => {
        // While the flow blocks closing, Escape is cancelled and close must not run, because the
        // store's flag alone would shut the dialog. Presses outside are already ruled out by
        // disablePointerDismissal. A change to open is ignored, as opening goes through the store.
        if (reason === 'escape-key' && flow.isBlockingClose) cancel()
        else if (!opened) close()
      }}
    >
      <DialogContent
        showCloseButton={false}
        showDragStrip={false}
        data-testid="performance-benchmark"
        className="h-screen max-h-none w-screen max-w-none gap-0 overflow-hidden rounded-none border-0 p-0 xs:rounded-none"
      >
        <DialogTitle className="sr-only">{t(modal.title)}</DialogTitle>
        <DialogDescription className="sr-only">{t(modal.description)}</DialogDescription>
        <WorkbenchHeader flow={flow} isOnboarding={entry === 'onboarding'} onClose={close} onStop={stop} />
        <Banners flow={flow} />
        <div
          className={cn(
            'benchmark-status flex items-center justify-center gap-10 p-6',
            step === 'result' && 'has-result',
          )}
        >
          <PerformanceBenchmarkRadialStatus
            {...flow}
            statusLabel={flow.downloadProgress?.statusText ?? flow.statusLabel}
            score={performanceScore}
            onStart={start}
          />
          {step === 'result' && (
            <div className="w-full max-w-md">
              <Recommendation flow={flow} />
            </div>
          )}
        </div>
        {step === 'result' && (
          <ResultPanel flow={flow} onRetest={flow.resetToStart} onOpenCudaSettings={openCudaSettings} />
        )}
      </DialogContent>
    </Dialog>
  )
}
