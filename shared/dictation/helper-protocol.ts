/** What the main process and its helper program, `quillmere-cli`, say to each other. */

export enum CliCommand {
  Window = 'window',
  Keyboard = 'keyboard',
  Mouse = 'mouse',
  Permission = 'permission',
  Utils = 'utils',
  Cursor = 'cursor',
  Shortcut = 'shortcut',
}

export enum WindowMode {
  GetAllWindows = 'getAllWindows',
  GetFocusedWindow = 'getFocusedWindow',
  FocusOnWindow = 'focusOnWindow',
  FocusOnWindowAndType = 'focusOnWindowAndType',
}

export enum KeyboardMode {
  InputText = 'inputText',
}

export enum MouseMode {
  GetMouseLocation = 'getMouseLocation',
  GetSelectedText = 'getSelectedText',
}

export enum PermissionMode {
  CheckAllPermissions = 'checkAllPermissions',
  CheckAccessibility = 'checkAccessibility',
  CheckMicrophone = 'checkMicrophone',
  CheckScreenRecording = 'checkScreenRecording',
  OpenAccessibilitySettings = 'openAccessibilitySettings',
  OpenMicrophoneSettings = 'openMicrophoneSettings',
  OpenScreenRecordingSettings = 'openScreenRecordingSettings',
  OpenPrivacySettings = 'openPrivacySettings',
}

export enum UtilsMode {
  CheckAccessibility = 'checkAccessibility',
}

export enum CursorMode {
  GetPosition = 'getPosition',
  IsPresent = 'isPresent',
}

export enum ShortcutMode {
  CheckConflict = 'checkConflict',
  BindKey = 'bindKey',
  BatchBind = 'batchBind',
}

export type CliMode = WindowMode | KeyboardMode | MouseMode | PermissionMode | UtilsMode | CursorMode | ShortcutMode

export type CliOptions = Record<string, string | number | boolean | undefined>

export interface CliCommandRecord {
  command: CliCommand
  mode: CliMode
  options?: CliOptions
}

export interface CliStage {
  /** Places in the batch's list of commands. */
  commands: number[]
  mode: 'sequential' | 'parallel'
  /** When it holds, the later stages are skipped. */
  stopWhen?: { commandIndex: number; output: string; comparison: 'equals' }
}

export interface CliBatchRequest {
  commands: CliCommandRecord[]
  execution: { mode: 'sequential'; stopOnError: boolean } | { mode: 'stages'; stages: CliStage[] }
  /** Each result is written as soon as its command ends. */
  stream?: boolean
}

export interface CliCommandResult {
  /** "success", "error" or "skipped". */
  status: string
  output: string
  commandIndex: number
  stage?: number
}

/** One line that the helper has written. */
export type CliOutputEvent =
  | ({ type: 'RESULT'; requestId: number } & CliCommandResult)
  | { type: 'TRIGGER'; shortcutId: string; key: string; state?: string }
  | { type: 'CURSOR'; event: string; data: unknown }
  | { type: 'ERROR'; message: string }
  | { type: 'LOG'; message: string }

/** So long the application waits for the helper's results, and for a text as much longer as its length asks. */
export const ANSWER_MS = 30_000
/** A busy browser reads keys this slowly. */
export const SLOWEST_CHARACTER_MS = 10

/** So the helper says that the user's hands left it no time to paste a text, and that nothing of it was pasted. */
export const NO_TIME_TO_PASTE = 'There was no time left to paste the text'

/** So it says that nobody can have the focus there any more. */
export const WINDOW_CLOSED = 'The window has been closed'

/** The token reaches the helper in this variable: other users of the machine can read a command line. */
export const TOKEN_VARIABLE = 'QM_CLI_TOKEN'

/**
 * Names a file for the helper. There it keeps what a Wayland desktop knows it by, which asks its user only once.
 */
export const CONSENT_VARIABLE = 'QM_CLI_CONSENT'

/**
 * The helper's first line, once the port is its own. Until then another program could have taken the port, which stands
 * on the command line, and would get the token.
 */
export const LISTENING_LINE = 'LISTENING'

/** The helper ends with this code when another program has taken its port meanwhile. */
export const PORT_TAKEN_CODE = 3

/** One binding of "shortcut.json". `longPress` and `doubleClick` are milliseconds, 0 when unused. */
export interface ShortcutFileEntry {
  id: string
  /** The key names, joined by "+". */
  key: string
  longPress: number
  doubleClick: number
  enabled: boolean
  /** Whether the program in front is kept from getting the combination. */
  interception: boolean
}

export interface WindowInfo {
  winTitle: string
  appName: string
  /** Names the window to `focusOnWindow`. */
  appId: string
  isOnscreen?: string
  layer?: string
  memoryUsage?: string
  isActive?: boolean
  bounds?: [x: number, y: number, width: number, height: number]
}

export interface ScreenPoint {
  x: number
  y: number
}

export interface PermissionStatus {
  accessibility: boolean
  microphone?: boolean
  screenRecording?: boolean
}

interface CliOption {
  name: string
  aliases?: string[]
  type: 'string' | 'int' | 'flag'
  required?: true
  /** Options whose values make this one required. */
  requiredWhen?: { option: string; values: string[] }[]
}

export const CLI_COMMANDS: Partial<Record<CliCommand, { options: CliOption[] }>> = {
  [CliCommand.Shortcut]: {
    options: [
      { name: 'mode', aliases: ['m'], type: 'string', required: true },
      {
        name: 'key',
        aliases: ['k'],
        type: 'string',
        requiredWhen: [{ option: 'mode', values: [ShortcutMode.BindKey, ShortcutMode.CheckConflict] }],
      },
      { name: 'json-path', type: 'string' },
      { name: 'json-config', type: 'string' },
      { name: 'longPress', type: 'int' },
      { name: 'monitor', type: 'flag' },
    ],
  },
}
