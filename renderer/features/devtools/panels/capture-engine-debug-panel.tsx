/*
 * Shows a panel that starts and stops the capture engine's service and sends it single debug
 * requests, with the answers printed below. useCaptureEngine holds the state: a button goes
 * through run or control to execute, which marks the action as under way, and keep stores the
 * answer by key, from where Result prints it. The service's rows need it running, as told by the
 * last status read; the local checks do not. A well-formed source list also feeds the picture list
 * under its row.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { Play, RefreshCw, Square, TriangleAlert } from 'lucide-react'
import { Fragment, useEffect, useState } from 'react'
import { OutputText } from '../output-text'
import { type DebugResult, formatResult, isSourceList } from './capture-engine-values'
import { CaptureSources } from './capture-sources'
import { CopyButton } from './copy-button'
import { PanelHeader } from './panel-header'

const texts = I18nKey.devTools.captureEngine
const { commands } = texts
const { captureEngine } = ipcAction

/**
 * The id keys the stored result, marks the row that is executing and ends the test id. It must
 * differ across both lists and from start, stop, status and serve, which live in the same state.
 */
interface Command {
  id: string
  label: string
  description?: string
  run(): Promise<DebugResult>
}

/** Their labels are the requests that the service answers. */
const SERVE_COMMANDS: Command[] = [
  { id: 'ping', label: 'health.ping', description: commands.ping, run: () => captureEngine.debugPing() },
  {
    id: 'capabilities',
    label: 'capabilities.get',
    description: commands.capabilities,
    run: () => captureEngine.debugGetCapabilities(),
  },
  {
    id: 'permissions',
    label: 'permissions.get',
    description: commands.permissions,
    run: () => captureEngine.debugGetPermissions(),
  },
  { id: 'sources', label: 'sources.list', description: commands.sources, run: () => captureEngine.debugListSources() },
  {
    id: 'microphones',
    label: 'microphones.list',
    description: commands.microphones,
    run: () => captureEngine.debugListMicrophones(),
  },
]

/**
 * These rows are drawn without the running check, so they can be used while the service is
 * stopped. The spread brings in label and description as text keys.
 */
const LOCAL_COMMANDS: Command[] = [
  { id: 'capability', ...commands.capability, run: () => captureEngine.debugCheckCapability() },
  { id: 'fallback', ...commands.fallback, run: () => captureEngine.debugGetFallbackDecision() },
]

/**
 * Partial, since a key is absent until its command has answered once.
 */
type Results = Partial<Record<string, DebugResult>>

/** One request at a time, apart from previews. */
function useCaptureEngine() {
  const [status, setStatus] = useState<{ running: boolean; pid: number | null }>()
  const [executing, setExecuting] = useState<string>()
  const [results, setResults] = useState<Results>({})

  // A failed answer keeps the status last shown. Before the first good one, status is undefined,
  // which the panel treats as stopped.
  async function readStatus(): Promise<void> {
    const answer = await captureEngine.debugGetServeStatus()
    if (answer.ok) setStatus(answer.data)
  }

  // finally clears the mark on failure too, or the other buttons would stay disabled. The
  // rejection itself still passes on to the caller.
  async function execute(id: string, work: () => Promise<unknown>): Promise<void> {
    setExecuting(id)
    await work().finally(() => setExecuting(undefined))
  }

  // A rejected request becomes an ordinary failed result, so the steps after it go on. The update
  // builds on the latest map, so answers under other keys survive.
  const keep = async (key: string, request: Promise<DebugResult>) => {
    const result = await request.catch((error): DebugResult => ({ ok: false, error: String(error) }))
    setResults((all) => ({ ...all, [key]: result }))
  }
  const refresh = () => execute('status', readStatus)
  const control = (id: 'start' | 'stop') =>
    execute(id, async () => {
      // Start and stop share the key serve, so the newer answer replaces the older. The status is
      // read afterwards even when the request failed, because keep has turned the rejection into a
      // result.
      await keep('serve', id === 'start' ? captureEngine.debugStartServe() : captureEngine.debugStopServe())
      await readStatus()
    })
  const run = (command: Command) => execute(command.id, () => keep(command.id, command.run()))

  // void keeps the promise from being returned to React, which expects a cleanup function or
  // nothing. A failed first read is dropped, and the panel shows the service as stopped.
  useEffect(() => void refresh().catch(() => {}), [])

  return { status, executing, results, refresh, control, run }
}

/**
 * The copied text is the printed one, so pictures in a source list are copied as their sizes, not
 * their bytes.
 */
function Result({ name, result }: { name: string; result?: DebugResult }) {
  if (!result) return null
  const text = formatResult(result)
  return (
    <div>
      <div className="flex justify-end">
        <CopyButton text={text} />
      </div>
      <OutputText label={name} text={text} />
    </div>
  )
}

interface CommandRowProps {
  command: Command
  result?: DebugResult
  isRunning: boolean
  disabled: boolean
  onRun: () => void
}

function CommandRow({ command, result, isRunning, disabled, onRun }: CommandRowProps) {
  const t = useI18n()
  const label = t(command.label)
  return (
    <div data-testid={`capture-engine-${command.id}`} className="space-y-2 rounded-lg border px-3.5 py-2.5">
      <div className="flex items-center gap-4">
        <div className="min-w-0 flex-1">
          <p className="font-medium text-sm">{label}</p>
          {command.description && <p className="text-muted-foreground text-xs">{t(command.description)}</p>}
        </div>
        <QmButton
          size="sm"
          variant="outline"
          label={I18nKey.devTools.run}
          aria-label={`${t(I18nKey.devTools.run)}: ${label}`}
          loading={isRunning}
          disabled={disabled}
          onClick={onRun}
        />
      </div>
      <Result name={label} result={result} />
    </div>
  )
}

export function CaptureEngineDebugPanel() {
  const t = useI18n()
  const { status, executing, results, refresh, control, run } = useCaptureEngine()
  const isRunning = status?.running === true
  const isBusy = executing !== undefined
  // Empty until sources.list has answered well and in the expected form; a later failed run
  // overwrites that result and so hides the pictures again.
  const sources = results.sources?.ok && isSourceList(results.sources.data) ? results.sources.data.sources : []

  // The executing row shows loading instead of being disabled: with executing at ping, the ping
  // row gets isRunning true and disabled false, while the sources row gets disabled true. Wrap it
  // in an arrow function inside map, whose second argument is an index and does not fit isOff.
  const row = (command: Command, isOff = false) => (
    <CommandRow
      key={command.id}
      command={command}
      result={results[command.id]}
      isRunning={executing === command.id}
      disabled={isOff || (isBusy && executing !== command.id)}
      onRun={() => void run(command)}
    />
  )

  return (
    <div className="space-y-6">
      <section className="space-y-3">
        <PanelHeader title={texts.serve} description={texts.serveDescription}>
          <p role="status" className="flex items-center gap-2 text-xs">
            <span className={cn('size-2 rounded-full', isRunning ? 'bg-success' : 'bg-muted-foreground/50')} />
            {isRunning ? t(texts.runningWithPid, { pid: status.pid ?? '?' }) : t(texts.stopped)}
          </p>
        </PanelHeader>
        <div className="flex items-center gap-2">
          <QmButton
            size="sm"
            variant="outline"
            label={texts.start}
            leftSection={<Play size={14} />}
            loading={executing === 'start'}
            disabled={isBusy || isRunning}
            onClick={() => void control('start')}
          />
          <QmButton
            size="sm"
            variant="outline"
            label={texts.stop}
            leftSection={<Square size={14} />}
            loading={executing === 'stop'}
            disabled={isBusy || !isRunning}
            onClick={() => void control('stop')}
          />
          <QmTooltipButton
            size="icon"
            variant="ghost"
            tooltip={texts.refresh}
            leftSection={<RefreshCw size={14} />}
            loading={executing === 'status'}
            disabled={isBusy}
            onClick={() => void refresh()}
          />
        </div>
        <Result name={t(texts.serve)} result={results.serve} />
      </section>
      <section className="space-y-2">
        <h3 className="font-semibold text-sm">{t(texts.localChecks)}</h3>
        {LOCAL_COMMANDS.map((command) => row(command))}
      </section>
      <section className="space-y-2">
        <h3 className="font-semibold text-sm">{t(texts.serveCommands)}</h3>
        {!isRunning && (
          <p className="flex items-center gap-2 rounded-lg bg-warning/10 px-3.5 py-2 text-sm">
            <TriangleAlert size={14} className="text-warning" />
            {t(texts.startFirst)}
          </p>
        )}
        {SERVE_COMMANDS.map((command) => (
          <Fragment key={command.id}>
            {row(command, !isRunning)}
            {command.id === 'sources' && sources.length > 0 && <CaptureSources sources={sources} disabled={isBusy} />}
          </Fragment>
        ))}
      </section>
    </div>
  )
}
