/*
 * Gathers crash diagnostics, copies text, and opens the log folder or the support page for a
 * window that failed. Building the diagnostics tolerates logs that cannot be read, whereas copying
 * and opening the folder reject when they cannot do their work, so that the caller can tell the
 * user.
 */
import { ipcAction } from '@renderer/ipc/action'
import { BUILD } from '@shared/build-settings'
import { I18nKey } from '@shared/i18n/keys'

// The ways out of a window that failed. They need nothing but the bridge.

const MAX_STACK_CHARS = 8000
const MAX_LOG_CHARS = 8000

/**
 * The marker comes on top of the limit: 10000 characters with a limit of 8000 become the marker
 * line and the last 8000 characters.
 */
function keepTail(text: string, limit: number): string {
  return text.length > limit ? `...[truncated, showing last ${limit} chars]\n${text.slice(-limit)}` : text
}

/**
 * Turns a rejection into a label, so one unreadable log cannot make the Promise.all of the
 * diagnostics fail.
 */
function logTail(content: Promise<string>, label: string): Promise<string> {
  return content.then(
    (text) => keepTail(text ?? '', MAX_LOG_CHARS) || '[Empty]',
    () => `[Unavailable: ${label}]`,
  )
}

/** The text for a support request. `scope` names where the failure happened. */
export async function buildCrashDiagnosticsText({ scope, error }: { scope: string; error: unknown }): Promise<string> {
  // For a thrown value that is no Error, the stack is that of this wrapper and does not show where
  // the value was thrown.
  const { message, name, stack = '' } = error instanceof Error ? error : new Error(String(error))
  const [logDir, appLog, dictationLog] = await Promise.all([
    ipcAction.utils.getLogDir().catch(() => '[Unavailable: log directory]'),
    logTail(ipcAction.utils.getLogFileContent(), 'app log'),
    logTail(ipcAction.utils.getDictationLogFileContent(), 'dictation log'),
  ])
  const sections = {
    'Error Message': message || name || 'Unknown error',
    'Error Stack': keepTail(stack, MAX_STACK_CHARS) || '[No stack]',
    'Log Directory': logDir,
    'App Log (tail)': appLog,
    'Dictation Log (tail)': dictationLog,
  }
  return [
    '=== Quillmere Crash Diagnostics ===',
    `Scope: ${scope}`,
    `Time: ${new Date().toISOString()}`,
    `URL: ${location.href}`,
    `UserAgent: ${navigator.userAgent}`,
    ...Object.entries(sections).map(([title, text]) => `\n--- ${title} ---\n${text}`),
  ].join('\n')
}

/** Fails when neither the main process nor the page could copy. */
export async function copyTextWithFallback(text: string): Promise<void> {
  try {
    await ipcAction.utils.clipboard(text)
  } catch (cause) {
    if (!navigator.clipboard) throw new Error(I18nKey.error.copyFailed, { cause })
    // A rejection here reaches the caller as it is, without the copyFailed key.
    await navigator.clipboard.writeText(text)
  }
}

export async function openLogDirectory(): Promise<void> {
  const logDir = await ipcAction.utils.getLogDir()
  if (!(await ipcAction.file.exists(logDir))) throw new Error('Log directory does not exist')
  await ipcAction.utils.showInFolder(logDir)
}

/** Answers false in a build that has no web site. */
export async function openSupportPage(): Promise<boolean> {
  if (!BUILD.websiteUrl) return false
  // One trailing slash is removed, so that the path does not begin with two.
  await ipcAction.utils.openLink(`${BUILD.websiteUrl.replace(/\/$/, '')}/docs`)
  return true
}
