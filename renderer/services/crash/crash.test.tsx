/*
 * Runs the crash reporter, the diagnostics and the startup panel against a test bridge, and checks
 * what was sent over it or shown on the page. Calls that the bridge was given no answer for serve
 * as the failures that the code has to survive.
 */
import { installBridge } from '@renderer/testing/bridge'
import { CRASH_REPORT_CHANNEL, LOG_CHANNEL } from '@shared/types/ipc'
import { screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test, vi } from 'vitest'
import { initLog } from '../log'
import { buildCrashDiagnosticsText, copyTextWithFallback } from './crash-escape'
import { sentryHelper } from './sentry-helper'
import { renderChildWindowStartupError } from './startup-error-panel'

test('only a build with a crash service reports, and each problem is in the log exactly once', async () => {
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
  // This bridge cannot describe the machine, which must not stop the window.
  const bridge = installBridge()
  const sent = (channel: string) => bridge.sent.filter(([to]) => to === channel).map(([, body]) => String(body))
  // The client can also send envelopes of other kinds, such as sessions, so only those that hold
  // an event count as reports.
  const reports = () => sent(CRASH_REPORT_CHANNEL).filter((body) => body.includes('"type":"event"'))

  // Without a service the message is dropped, and must not turn up later among the two expected
  // reports.
  await sentryHelper.init({ version: '1.2.3', hasCrashService: false })
  sentryHelper.captureMessage('from a build without one')
  expect(await sentryHelper.showReportForm()).toBe(false)

  await sentryHelper.init({ version: '1.2.3', hasCrashService: true })
  const log = initLog({ isPacked: true })
  // This has the shape of the media player's own error event, so it must reach neither the reports
  // nor the log.
  sentryHelper.captureEvent({
    exception: { values: [{ type: 'CustomEvent', value: 'Event `CustomEvent` (type=error) captured as exception' }] },
    extra: { __serialized__: { type: 'error', detail: { plyr: {} } } },
  })
  log.warn('disk is slow')
  sentryHelper.captureException(new TypeError('no such thing'))

  await expect
    .poll(reports)
    .toEqual([expect.stringContaining('disk is slow'), expect.stringContaining('no such thing')])
  expect(reports()[0]).toContain('"release":"quillmere@1.2.3"')
  // The warning is both a log line and a report, yet may appear here only once. The exception gets
  // here through the mirroring of its report.
  expect(sent(LOG_CHANNEL).map((line) => JSON.parse(line).message)).toEqual([
    'disk is slow',
    '[SENTRY ERROR] TypeError: no such thing',
  ])
})

test('diagnostics keep the end of a long log and mark what cannot be read', async () => {
  // The log has 10000 characters, so keeping the last 8000 removes exactly the letters a.
  installBridge({ 'utils.getLogFileContent': () => 'a'.repeat(2000) + 'b'.repeat(8000) })
  const text = await buildCrashDiagnosticsText({ scope: 'test', error: 'thrown text' })
  expect(text).toContain('\n\n--- Error Message ---\nthrown text\n\n')
  expect(text).toContain(`--- App Log (tail) ---\n...[truncated, showing last 8000 chars]\n${'b'.repeat(8000)}\n`)
  expect(text).toMatch(/\[Unavailable: log directory\].*\[Unavailable: dictation log\]$/s)
})

test('the panel shows an error literally and says what each button achieved', async () => {
  // A folder that does not exist makes openLogDirectory throw, which the panel has to show as a
  // failure.
  installBridge({ 'utils.getLogDir': () => '/logs', 'file.exists': () => false })
  const user = userEvent.setup()
  renderChildWindowStartupError(document.body, { title: '字幕窗口', error: new Error('<img src=x>') })
  expect(screen.getByText('<img src=x>')).toBeTruthy()

  await user.click(screen.getByText('Open log folder'))
  await screen.findByText('The log folder could not be opened.')
  // user-event puts a clipboard of its own into the page, so the copied text can be read back
  // below.
  await user.click(screen.getByText('Copy diagnostics'))
  await screen.findByText('The diagnostics were copied to the clipboard.')
  expect(await navigator.clipboard.readText()).toContain('Scope: child-window.startup-error.字幕窗口')
})

test('copying fails when nobody could copy', async () => {
  installBridge()
  // Without a clipboard in the page, no fallback is left once the bridge has failed.
  vi.stubGlobal('navigator', {})
  await expect(copyTextWithFallback('text')).rejects.toThrow('error.copyFailed')
  vi.unstubAllGlobals()
})
