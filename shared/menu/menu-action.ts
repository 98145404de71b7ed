/** Every command that a menu or the tray can send. */
export enum MenuActionId {
  FILE_OPEN = 'file.open',
  FILE_IMPORT_MEDIA = 'file.importMedia',
  /**
   * The tray sends this with the chosen RecentFile as its payload.
   */
  FILE_RECENT_FILES = 'file.recentFiles',
  FILE_EXPORT_TRANSCRIPTION = 'file.exportTranscription',
  /**
   * Used by the File menu off macOS, where the app menu quits through a role instead.
   */
  FILE_EXIT = 'file.exit',

  /**
   * The Edit menu uses roles rather than these ids, which serve as keys in the shortcut table.
   */
  EDIT_UNDO = 'edit.undo',
  EDIT_REDO = 'edit.redo',
  EDIT_CUT = 'edit.cut',
  EDIT_COPY = 'edit.copy',
  EDIT_PASTE = 'edit.paste',
  EDIT_SELECT_ALL = 'edit.selectAll',

  VIEW_HOME = 'view.home',
  VIEW_MEDIA_LIBRARY = 'view.mediaLibrary',
  VIEW_AI_CHAT = 'view.aiChat',
  /**
   * Sent directly by the macOS app menu, and wrapped in TRAY_OPEN_WINDOW by the tray.
   */
  VIEW_SETTINGS = 'view.settings',
  VIEW_TOGGLE_THEME = 'view.toggleTheme',

  TRANSCRIPTION_RECORD_AUDIO = 'transcription.recordAudio',
  TRANSCRIPTION_RECORD_APP = 'transcription.recordApp',
  TRANSCRIPTION_REALTIME = 'transcription.realtime',
  TRANSCRIPTION_REALTIME_APP = 'transcription.realtimeApp',
  TRANSCRIPTION_VOICE_DICTATION = 'transcription.voiceDictation',
  TRANSCRIPTION_GLOBAL = 'transcription.global',

  AI_NEW_CHAT = 'ai.newChat',
  AI_SERVICE_SETTINGS = 'ai.serviceSettings',
  AI_MODEL_MANAGEMENT = 'ai.modelManagement',
  AI_CHAT_HISTORY = 'ai.chatHistory',

  WINDOW_MINIMIZE = 'window.minimize',
  WINDOW_ZOOM = 'window.zoom',
  WINDOW_FULL_SCREEN = 'window.fullScreen',

  /**
   * The macOS app menu shows its About entry through a role, so this id appears only in the Help
   * menu of other platforms.
   */
  HELP_ABOUT = 'help.about',
  /**
   * This one and the next depend on the services of the build, not on the list of working
   * commands.
   */
  HELP_DOCUMENTATION = 'help.documentation',
  HELP_FEEDBACK = 'help.feedback',

  DEVELOPER_TOGGLE_DEVTOOLS = 'developer.toggleDevtools',
  DEVELOPER_TOGGLE_CAPTION_WINDOW_DEVTOOLS = 'developer.toggleCaptionWindowDevtools',
  DEVELOPER_TOGGLE_GLOBAL_REALTIME_WINDOW_DEVTOOLS = 'developer.toggleGlobalRealtimeWindowDevtools',
  DEVELOPER_TOGGLE_DICTATION_WINDOW_DEVTOOLS = 'developer.toggleDictationWindowDevtools',
  DEVELOPER_TOGGLE_DICTATION_DEBUG = 'developer.toggleDictationDebug',
  DEVELOPER_SHOW_DICTATION_WINDOW = 'developer.showDictationWindow',

  /**
   * Sent without the wrapper, so stopping a task does not ask for the main window.
   */
  TRAY_STOP_TASK = 'tray.stopTask',
  TRAY_SETTINGS = 'tray.settings',
  /** Wraps another command, given as its payload, that needs the main window in front. */
  TRAY_OPEN_WINDOW = 'tray.openWindow',
}

/** What the main window receives on "menu.action". */
export interface MenuActionEvent {
  actionId: MenuActionId
  payload?: unknown
  timestamp: number
}
