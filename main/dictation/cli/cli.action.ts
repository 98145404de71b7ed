import { setTimeout as sleep } from 'node:timers/promises'
import { CONFIG } from '@main/core/config'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { DictationWindowManager } from '@main/dictation/window/dictation-window-manager'
import { displays } from '@platform'
import type { DesktopConsent } from '@shared/dictation/desktop-consent'
import {
  type CliBatchRequest,
  CliCommand,
  type CliCommandRecord,
  type CliCommandResult,
  type CliMode,
  type CliOptions,
  type CliOutputEvent,
  CursorMode,
  KeyboardMode,
  MouseMode,
  PermissionMode,
  type PermissionStatus,
  type ScreenPoint,
  ShortcutMode,
  SLOWEST_CHARACTER_MS,
  UtilsMode,
  WINDOW_CLOSED,
  type WindowInfo,
  WindowMode,
} from '@shared/dictation/helper-protocol'
import type { StandardShortcut } from '@shared/dictation/keys'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { CliServerManager } from './cli-server-manager'
import { desktopAsks, findWay, placeInSight, questionPatience, shortcutNames } from './desktop-questions'
import { HttpCliClient } from './http-cli-client'
import {
  isExecFailed,
  parseAllWindowsOutput,
  parseBooleanOutput,
  parseLocationOutput,
  parsePermissionStatusOutput,
  throwIfCliError,
} from './output-texts'
import { ShortcutConverter } from './shortcut-converter'

export interface DictationStartProbe {
  isInInputArea: boolean
  focusedWindow?: WindowInfo
  cursorPosition?: ScreenPoint
  /** A translation key: the helper could not be asked, so nothing is known about the input area. */
  error?: string
}

export interface DictationStopResult {
  focusRestored: boolean
  textInputted: boolean
}

export interface FocusRestoreResult {
  success: boolean
  error?: string
  retryCount: number
  /** The window that had it before. */
  previousId?: string
}

type TriggerListener = (shortcutId: string, state?: string) => unknown

const NO_CLIENT = 'HTTP client not available'
const NO_ACTIVE_WINDOW = 'No active window found'
const FOCUS_MS = 5000
const FOCUS_RETRY_MS = 100
const ALL_GRANTED: PermissionStatus = { accessibility: true, microphone: true, screenRecording: true }

/** Where nobody could type, the window and the cursor are not asked for. */
const START_PROBE: CliBatchRequest = {
  commands: [
    { command: CliCommand.Cursor, mode: CursorMode.IsPresent },
    { command: CliCommand.Window, mode: WindowMode.GetFocusedWindow },
    { command: CliCommand.Cursor, mode: CursorMode.GetPosition },
  ],
  execution: {
    mode: 'stages',
    stages: [
      { commands: [0], mode: 'sequential', stopWhen: { commandIndex: 0, output: 'FALSE', comparison: 'equals' } },
      { commands: [1, 2], mode: 'parallel' },
    ],
  },
  stream: true,
}

const allDisplays = () => displays.getAllDisplays()

const bindingOf = (path: string): CliCommandRecord => ({
  command: CliCommand.Shortcut,
  mode: ShortcutMode.BatchBind,
  options: { 'json-path': path, monitor: true, ...(desktopAsks() && shortcutNames()) },
})

/** The one door to the helper program, which starts on first use. */
export class CliAction {
  static readonly shared = new CliAction()

  private httpClient?: HttpCliClient
  private makingClient?: Promise<HttpCliClient | undefined>
  private triggerListener?: TriggerListener
  private shortcutFile?: string
  private lentKeys?: string

  constructor(private readonly server = CliServerManager.shared) {}

  /** Who acts on shortcuts lies a floor above, and says so here. */
  onShortcutTrigger(listener: TriggerListener): void {
    this.triggerListener = listener
  }

  /** A translation key, when this computer can have no dictation. */
  findObstacle(): string | undefined {
    if (!CONFIG.isLinux) return I18nKey.dictation.errors.platformNotSupported
    return process.env.DISPLAY ? undefined : I18nKey.dictation.errors.displayMissing
  }

  getHttpClient(): Promise<HttpCliClient | undefined> {
    if (this.httpClient && this.server.isAvailable()) return Promise.resolve(this.httpClient)
    this.makingClient ??= this.connect().finally(() => {
      this.makingClient = undefined
    })
    return this.makingClient
  }

  /** `patience` is for work that takes longer than usual, in milliseconds. */
  async execCliHttp(command: CliCommand, mode: CliMode, options?: CliOptions, patience = 0): Promise<string> {
    const client = await this.getHttpClient()
    if (!client) throw new Error('HTTP mode not available')
    return await client.exec({ command, mode, options }, patience)
  }

  /** Binds the keys that the file lists, in place of those bound before. False when any of them was refused. */
  startShortcutMonitor(path: string): Promise<boolean> {
    return observeOperation({
      event: 'cli.shortcut.monitor.start',
      context: { path },
      handler: async (collector) => {
        this.lentKeys = undefined
        // A helper that has to be started again binds them too.
        this.shortcutFile = path
        const client = await this.getHttpClient()
        if (!client) {
          collector.end({ status: 'fail', message: NO_CLIENT })
          return false
        }
        try {
          const keys = await client.exec(bindingOf(path), questionPatience())
          throwIfCliError(keys)
          this.lentKeys = keys || undefined
          collector.end({ status: 'success', message: 'Shortcut monitor started' })
          return true
        } catch (error) {
          const extra = { error: tryGetErrorMessage(error) }
          collector.end({ status: 'fail', message: 'Start shortcut monitor failed', extra })
          return false
        }
      },
    })
  }

  async checkShortcutConflict(shortcut: StandardShortcut): Promise<{ hasConflict: boolean; conflictInfo: string }> {
    const options = ShortcutConverter.toConflictCheckArgs(shortcut, CONFIG.platform)
    const conflictInfo = await this.execCliHttp(CliCommand.Shortcut, ShortcutMode.CheckConflict, options)
    return { hasConflict: parseBooleanOutput(conflictInfo), conflictInfo }
  }

  async getAllWindows(): Promise<WindowInfo[]> {
    return parseAllWindowsOutput(await this.execCliHttp(CliCommand.Window, WindowMode.GetAllWindows))
  }

  async getFocusedWindow(): Promise<WindowInfo | undefined> {
    try {
      return parseAllWindowsOutput(await this.execCliHttp(CliCommand.Window, WindowMode.GetFocusedWindow))[0]
    } catch (error) {
      if (tryGetErrorMessage(error).includes(NO_ACTIVE_WINDOW)) return undefined
      throw error
    }
  }

  async focusOnWindow(windowId: string): Promise<void> {
    throwIfCliError(await this.execCliHttp(CliCommand.Window, WindowMode.FocusOnWindow, { 'win-id': windowId }))
  }

  /** As key strokes with `isTypewriter`, else pasted. With `isJoined`, a blank parts it from such a text right before. */
  async inputText(text: string, isTypewriter = false, isJoined = false): Promise<void> {
    const method = isTypewriter ? 'direct' : 'clipboard'
    const options = { 'type-text': text, 'type-speed': 10, 'type-method': method, 'type-joined': isJoined }
    const patience = text.length * SLOWEST_CHARACTER_MS
    throwIfCliError(await this.execCliHttp(CliCommand.Keyboard, KeyboardMode.InputText, options, patience))
  }

  async getMouseLocation(): Promise<ScreenPoint> {
    return parseLocationOutput(await this.execCliHttp(CliCommand.Mouse, MouseMode.GetMouseLocation), allDisplays())
  }

  async getCursorPosition(): Promise<ScreenPoint> {
    return parseLocationOutput(await this.execCliHttp(CliCommand.Cursor, CursorMode.GetPosition), allDisplays())
  }

  async isCursorPresentCurrentWindow(): Promise<boolean> {
    return parseBooleanOutput(await this.execCliHttp(CliCommand.Cursor, CursorMode.IsPresent))
  }

  /**
   * Of the program in front. Empty when nothing is selected, and when nobody can tell. While dictation is off, it is no
   * business of a page's.
   */
  async getSelectedText(): Promise<string> {
    if (!DictationWindowManager.shared.isCreated()) return ''
    try {
      const output = await this.execCliHttp(CliCommand.Mouse, MouseMode.GetSelectedText)
      if (!isExecFailed(output)) return output.trim()
      throw new Error(output)
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.warn({ event: 'cli.selection', message: 'Get selected text failed', extra })
      return ''
    }
  }

  /** Only macOS asks its user about these. */
  async checkAllPermissions(): Promise<PermissionStatus> {
    if (!CONFIG.isMac) return { ...ALL_GRANTED }
    return parsePermissionStatusOutput(
      await this.execCliHttp(CliCommand.Permission, PermissionMode.CheckAllPermissions),
    )
  }

  checkAccessibilityPermission = () => this.checkPermission(PermissionMode.CheckAccessibility)
  checkMicrophonePermission = () => this.checkPermission(PermissionMode.CheckMicrophone)
  checkScreenRecordingPermission = () => this.checkPermission(PermissionMode.CheckScreenRecording)
  openAccessibilitySettings = () => this.openSettings(PermissionMode.OpenAccessibilitySettings)
  openMicrophoneSettings = () => this.openSettings(PermissionMode.OpenMicrophoneSettings)
  openScreenRecordingSettings = () => this.openSettings(PermissionMode.OpenScreenRecordingSettings)
  openPrivacySettings = () => this.openSettings(PermissionMode.OpenPrivacySettings)

  /** A Wayland desktop asks its user, unless that was allowed before. */
  async checkAccessibility(): Promise<boolean> {
    const answer = this.execCliHttp(CliCommand.Utils, UtilsMode.CheckAccessibility, undefined, questionPatience())
    return parseBooleanOutput(await answer)
  }

  /** Nothing on X11, where nobody has to agree. */
  async getDesktopConsent(): Promise<DesktopConsent | undefined> {
    return desktopAsks() ? { way: await findWay(), keys: this.lentKeys } : undefined
  }

  /** Whether somebody could type now, where, and into which window. */
  execDictationStart(): Promise<DictationStartProbe> {
    return observeOperation({
      event: 'cli.dictation.start',
      handler: async (collector) => {
        const client = await this.getHttpClient()
        if (!client) {
          collector.end({ status: 'fail', message: NO_CLIENT })
          return { isInInputArea: false, error: this.findObstacle() ?? I18nKey.dictation.errors.helperUnavailable }
        }
        const probe: DictationStartProbe = { isInInputArea: false }
        const readResult = ({ commandIndex, status, output }: CliCommandResult) => {
          if (commandIndex === 0) {
            probe.isInInputArea = status === 'success' && output.toUpperCase() === 'TRUE'
            // Only the program itself can say that nobody could type there.
            if (status === 'error') probe.error = I18nKey.dictation.errors.helperUnavailable
          }
          if (status !== 'success') return
          if (commandIndex === 1) probe.focusedWindow = parseAllWindowsOutput(output)[0]
          if (commandIndex === 2) probe.cursorPosition = parseLocationOutput(output, allDisplays())
        }
        try {
          await client.execBatch(START_PROBE, readResult)
          // A Wayland desktop tells nobody where the text cursor is.
          if (desktopAsks()) probe.cursorPosition ??= placeInSight()
          const { isInInputArea, cursorPosition } = probe
          const message = 'Dictation start commands completed'
          const window = probe.focusedWindow?.appName ?? 'unknown'
          collector.end({ status: 'success', message, context: { isInInputArea }, extra: { window, cursorPosition } })
          return probe
        } catch (error) {
          const extra = { error: tryGetErrorMessage(error) }
          collector.end({ status: 'fail', message: 'Dictation start failed', extra })
          return { isInInputArea: false, error: I18nKey.dictation.errors.helperUnavailable }
        }
      },
    })
  }

  execDictationStop(windowId: string, text: string): Promise<DictationStopResult> {
    return observeOperation({
      event: 'cli.dictation.stop',
      context: { windowId },
      handler: async (collector) => {
        const client = await this.getHttpClient()
        if (!client) {
          collector.end({ status: 'fail', message: NO_CLIENT })
          return { focusRestored: false, textInputted: false }
        }
        try {
          const { results } = await client.execBatch({
            commands: [
              { command: CliCommand.Window, mode: WindowMode.FocusOnWindow, options: { 'win-id': windowId } },
              {
                command: CliCommand.Keyboard,
                mode: KeyboardMode.InputText,
                options: { 'type-text': text, 'type-method': 'clipboard' },
              },
            ],
            execution: { mode: 'sequential', stopOnError: false },
          })
          const hasWorked = (index: number) => results.find((one) => one.commandIndex === index)?.status === 'success'
          const outcome = { focusRestored: hasWorked(0), textInputted: hasWorked(1) }
          collector.end({ status: 'success', message: 'Dictation stop commands completed', context: outcome })
          return outcome
        } catch (error) {
          const extra = { error: tryGetErrorMessage(error) }
          collector.end({ status: 'fail', message: 'Dictation stop failed', extra })
          return { focusRestored: false, textInputted: false }
        }
      },
    })
  }

  /** Tries until the window has the focus. Never rejects. */
  restoreFocus(windowId: string, timeoutMs = FOCUS_MS): Promise<FocusRestoreResult> {
    return observeOperation({
      event: 'cli.focus.restore',
      context: { windowId, timeoutMs },
      handler: async (collector) => {
        if (!windowId) {
          const error = 'No window ID provided'
          collector.end({ status: 'fail', message: error })
          return { success: false, error, retryCount: 0 }
        }
        const deadline = Date.now() + timeoutMs
        const previous = await this.getFocusedWindow().catch(() => undefined)
        let error = 'Unknown error'
        let retryCount = 0
        while (Date.now() < deadline) {
          try {
            await this.focusOnWindow(windowId)
            if ((await this.getFocusedWindow())?.appId === windowId) {
              collector.end({ status: 'success', message: 'Focus restored', context: { retryCount } })
              return { success: true, retryCount, previousId: previous?.appId }
            }
            error = 'Focus restored but window changed'
          } catch (failure) {
            error = tryGetErrorMessage(failure)
            if (error.includes(WINDOW_CLOSED)) break
          }
          retryCount += 1
          await sleep(FOCUS_RETRY_MS)
        }
        collector.end({ status: 'fail', message: 'Focus restore failed', context: { retryCount }, extra: { error } })
        return { success: false, error, retryCount }
      },
    })
  }

  private async checkPermission(mode: PermissionMode): Promise<boolean> {
    return !CONFIG.isMac || parseBooleanOutput(await this.execCliHttp(CliCommand.Permission, mode))
  }

  private async openSettings(mode: PermissionMode): Promise<void> {
    if (CONFIG.isMac) throwIfCliError(await this.execCliHttp(CliCommand.Permission, mode))
  }

  private async connect(): Promise<HttpCliClient | undefined> {
    const obstacle = this.findObstacle()
    if (obstacle || !(await this.server.start())) {
      const extra = { error: obstacle ?? this.server.getState().lastError }
      OBS_LOGGER.error({ event: 'cli-action', message: 'Failed to start CLI HTTP server', extra })
      return undefined
    }
    if (!this.httpClient) this.createClient()
    return this.httpClient
  }

  private createClient(): void {
    const { server } = this
    const [baseUrl, token] = [server.getBaseUrl(), server.getToken()]
    if (!baseUrl || !token) {
      const message = 'Server started but base URL or token is null'
      OBS_LOGGER.error({ event: 'cli-action', message })
      return
    }
    const client = new HttpCliClient(baseUrl, token, (handler) => server.onOutput(handler))
    this.httpClient = client
    OBS_LOGGER.info({ event: 'cli-action', message: 'HTTP client initialized (singleton)' })
    server.onOutput((event) => this.handleOutput(event))
    let current = token
    server.onStateChange(({ status, token: next }) => {
      if (status !== 'running') return client.failPending('The helper has ended')
      const address = server.getBaseUrl()
      if (!next || !address || next === current) return
      current = next
      client.connect(address, next)
      if (this.shortcutFile) client.execFireAndForget(bindingOf(this.shortcutFile)).catch(() => {})
    })
  }

  private handleOutput(event: CliOutputEvent): void {
    if (event.type === 'TRIGGER') void this.handleShortcutTriggerEvent(event.shortcutId, event.state)
    if (event.type === 'ERROR') this.handleShortcutErrorEvent(event.message)
    if (event.type === 'CURSOR') {
      const { event: name, data } = event
      const context = { event: name }
      OBS_LOGGER.debug({ event: 'cli.cursor', message: 'Cursor event received', context, extra: { data } })
    }
  }

  private async handleShortcutTriggerEvent(shortcutId: string, state?: string): Promise<void> {
    try {
      await this.triggerListener?.(shortcutId, state)
    } catch (error) {
      OBS_LOGGER.error({
        event: 'cli.shortcut.trigger',
        message: 'Handle shortcut trigger failed',
        context: { shortcutId },
        extra: { error: tryGetErrorMessage(error) },
      })
    }
  }

  private handleShortcutErrorEvent(error: string): void {
    OBS_LOGGER.error({ event: 'cli.shortcut.error', message: 'CLI reported shortcut error', extra: { error } })
    syncDispatchAction.dispatch(IpcMainSendType.ShortcutCustomError, { error })
  }
}
