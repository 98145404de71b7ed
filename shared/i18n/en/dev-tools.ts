/**
 * Holds the English texts of the developer tools: self-tests, permissions, runtime switches and
 * the capture engine. Keys under `tests.entries` and `tests.suites` are snake_case identifiers
 * whose prefixes, such as `cli_` and `dictation_`, match the names in `groups`. Slots stand in
 * single braces here, not in the double ones of the download texts: `secondsLeft` with 3 reads
 * "3s...". Under `captureEngine.commands`, five entries are plain strings, but `capability` and
 * `fallback` are objects with `label` and `description`, so a reader cannot treat them alike.
 * `standard` and `sileroVad` share one description, because the configured strategy is named as
 * SileroVadTwoLine.
 */
export const devTools = {
  open: 'Developer Tools (Dev Mode)',
  title: 'Developer tools',
  description: 'Self-tests, permissions and runtime switches for developers.',
  hint: 'Tests with a countdown wait that many seconds before they run. Detailed logs are in the developer console.',
  run: 'Run',
  copy: 'Copy',
  copied: 'Copied',
  tabs: {
    tests: 'Tests',
    permissions: 'Permissions',
    runtime: 'Runtime',
    captureEngine: 'Capture engine',
  },
  tests: {
    results: 'Results',
    secondsLeft: '{seconds}s...',
    passed: 'Passed',
    failed: 'Failed',
    mustPassFirst: 'Must pass first: {tests}',
    prerequisites: 'Needs: {prerequisites}',
    helperRunning: 'the helper program',
    runSuite: 'Run the suite',
    suiteRunning: 'Running...',
    suiteDone: 'Suite complete',
    groups: {
      cli: 'Helper program',
      dictation: 'Dictation',
      realtime: 'Live window',
      watch: 'Watched folders',
      suites: 'Suites',
    },
    suites: {
      cli_basic: { name: 'Helper basics', description: 'Checks the basic functions of the helper program' },
      dictation_basic: { name: 'Dictation basics', description: 'Checks the basic functions of dictation' },
    },
    entries: {
      cli_http_client: { label: 'HTTP client', description: 'Checks whether the helper program can be reached' },
      cli_cursor_is_present: {
        label: 'Text cursor',
        description: 'Checks whether the cursor is in an input field',
      },
      cli_cursor_position: { label: 'Cursor position', description: 'Reads where the cursor is' },
      cli_focused_window: { label: 'Focused window', description: 'Reads which window has the focus' },
      cli_keyboard_input: { label: 'Keyboard input', description: 'Pastes a test text into the focused window' },
      cli_dictation_start: {
        label: 'Commands of a dictation start',
        description: 'Asks for the input field, the focused window and the cursor position in one batch',
      },
      dictation_permission_check: {
        label: 'Permissions',
        description: 'Checks the permissions that the helper program and dictation need',
      },
      dictation_warmup_state: {
        label: 'Warm-up',
        description: 'Shows whether an engine was loaded ahead (idle, warming, ready, in_use or error)',
      },
      dictation_system_state: { label: 'State of dictation', description: 'Reads the state of the dictation system' },
      dictation_start: { label: 'Enable dictation', description: 'Gets dictation ready, and starts none' },
      dictation_show_window: {
        label: 'Show the dictation window',
        description: 'Shows the window at the text cursor, without an engine',
      },
      dictation_open_devtools: {
        label: "Open the dictation window's console",
        description: 'Opens its developer tools; show the window first',
      },
      dictation_close_window: { label: 'Close the dictation window', description: 'Hides it, as after a dictation' },
      dictation_stop: { label: 'Disable dictation', description: 'Clears up and switches dictation off' },
      dictation_exec_start: {
        label: 'Start of a dictation',
        description: 'Reads all that a dictation asks for when it starts',
      },
      dictation_send_text: {
        label: 'Type a test text',
        description: 'Types into the focused window, key by key as a dictation does',
      },
      realtime_open_global_window: {
        label: 'Open the global live window',
        description: 'Opens the floating window without a live session',
      },
      watch_service_state: {
        label: 'State of the watch service',
        description: 'Counts the folders that are watched and the transcriptions that run',
      },
    },
  },
  reset: {
    welcome: 'Shows the welcome and the news again at the next start.',
    all: 'Reset all',
  },
  permissions: {
    title: 'Permissions',
    description: 'The system permissions of link transcription, recording and dictation.',
    browser: 'Browser',
    checkAgain: 'Check again',
    openSettings: 'Open system settings',
    status: {
      granted: 'Granted',
      denied: 'Not granted',
      unknown: 'Unknown',
      notApplicable: 'Not applicable',
    },
    cards: {
      browserSession: {
        title: 'Browser session',
        description: "Whether the system lets Quillmere read a browser's session data.",
      },
      microphone: { title: 'Microphone', description: 'For recordings and live transcription.' },
      screenRecording: { title: 'Screen recording', description: 'For screen recordings and the sound of the system.' },
      accessibility: { title: 'Accessibility', description: 'For dictation and the control of other windows.' },
    },
  },
  runtime: {
    title: 'Runtime switches',
    description: 'They end with this run of the application.',
    sessionOnly: 'This session only',
    sqlLogs: { title: 'SQL query log', description: 'Writes every database query to the console.' },
    mainWindowDevTools: {
      title: 'Main window developer tools',
      description: 'Opens or closes the developer tools of the main window.',
    },
    asrMode: {
      title: 'Live recognition strategy',
      description:
        'Replaces the strategy of live sessions that start from now on. Prefer the sentence-break settings: this switch may go.',
      options: {
        standard: {
          label: 'As configured (SileroVadTwoLine)',
          description: 'Voice detection by Silero, with a preview and a final line',
        },
        fixedWindow: { label: 'FixedWindow', description: 'Fixed spans of time, steady in noise' },
        energyVad: {
          label: 'EnergyVadTwoLine',
          description: 'Voice detection by loudness, with a preview and a final line',
        },
        sileroVad: {
          label: 'SileroVadTwoLine',
          description: 'Voice detection by Silero, with a preview and a final line',
        },
      },
    },
    vadPerSegment: {
      title: 'Voice detection per segment',
      description: 'Only for file transcription. Prefer the sentence-break settings: this switch may go.',
    },
    capturePath: {
      title: 'Audio capture path',
      description: 'Who captures sound. It counts from the next live transcription or recording on.',
      options: {
        auto: {
          label: 'Automatic',
          description: 'The capture engine where the system can run it, else the window. This is the default.',
        },
        webview: { label: 'Force the window', description: 'The window always captures' },
        captureEngine: {
          label: 'Force the capture engine',
          description: 'The capture engine always captures; only for troubleshooting',
        },
      },
    },
  },
  captureEngine: {
    serve: 'Service process',
    serveDescription: 'The long-lived process of the capture engine (JSON-RPC over stdin and stdout).',
    runningWithPid: 'Running (PID: {pid})',
    stopped: 'Stopped',
    start: 'Start',
    stop: 'Stop',
    refresh: 'Refresh',
    localChecks: 'Local checks',
    serveCommands: 'Service commands',
    startFirst: 'Start the service process first',
    commands: {
      ping: 'Health check',
      capabilities: 'What the platform can capture',
      permissions: 'State of the screen recording and microphone permissions',
      sources: 'Screens and applications that can be captured',
      microphones: 'Microphones',
      capability: {
        label: 'Capability check',
        description: "Checks the system's version, the executable and the screen recording permission",
      },
      fallback: {
        label: 'Capture path',
        description: 'Who would capture sound now, the override included',
      },
    },
    totals: 'Sources by kind',
    appPicture: 'Picture of an application',
    screenPicture: 'Picture of a screen',
    preview: 'Preview',
    logoOf: '{name} logo',
    previewOf: '{name} preview',
    thumbnailOf: '{name} thumbnail',
    previewFailed: 'The preview failed',
    previewMalformed: 'The preview has the wrong form',
  },
}
