/**
 * Holds the state that the menus depend on and condenses it for them. The flags of
 * MenuRuntimeState can be true together; createMenuRuntimeSnapshot reduces them to one active task
 * and two levels of being busy, and the menu builders read that snapshot instead of the raw state.
 * Media records enter the recent files through toRecentFile.
 */
export const MAX_RECENT_FILES = 10

export interface RecentFile {
  /** The media record's id. */
  id: string
  name: string
  path: string
  /** Milliseconds since the epoch. */
  lastAccessed: number
  type: 'video' | 'audio'
}

/** What the user is doing, as far as the menus care. */
export interface MenuRuntimeState {
  isRecording: boolean
  /**
   * A file task makes the snapshot busy but is not interactive: it holds back the recent files,
   * yet leaves the tray's transcription entries enabled.
   */
  isTranscribing: boolean
  isDictationActive: boolean
  isRealtimeRunning: boolean
  isGlobalRealtimeRunning: boolean
  /** Nothing is recorded, but something is in the way of that: a benchmark, or a dialog that waits to be started. */
  isOccupied: boolean
  hasUnsavedChanges: boolean
  hasMicrophonePermission: boolean
  hasScreenPermission: boolean
  isModelAvailable: boolean
  aiServicesConfigured: boolean
  /** Newest first. */
  recentFiles: RecentFile[]
}

/**
 * Without permissions or a model, the tray's transcription entries start out disabled. Readonly
 * guards the fields but not the contents of the recentFiles array, which spread copies share.
 */
export const DEFAULT_MENU_RUNTIME_STATE: Readonly<MenuRuntimeState> = {
  isRecording: false,
  isTranscribing: false,
  isDictationActive: false,
  isRealtimeRunning: false,
  isGlobalRealtimeRunning: false,
  isOccupied: false,
  hasUnsavedChanges: false,
  hasMicrophonePermission: false,
  hasScreenPermission: false,
  isModelAvailable: false,
  aiServicesConfigured: false,
  recentFiles: [],
}

/** The tray's question on "tray.runtime.request" and the main window's answer on "tray.runtime.response". */
export interface TrayRuntimeRequest {
  requestId: string
}
export interface TrayRuntimeResponse extends TrayRuntimeRequest {
  /**
   * May be absent, so the receiver needs an answer for that case.
   */
  state?: MenuRuntimeState
}

export type ActiveTask = 'idle' | 'recording' | 'global' | 'realtime' | 'dictation'
/**
 * Derived from the function, so a field added to its result is part of the type at once.
 */
export type MenuRuntimeSnapshot = ReturnType<typeof createMenuRuntimeSnapshot>

export function createMenuRuntimeSnapshot(state: MenuRuntimeState, isDictationEnabled: boolean) {
  const activeTask = findActiveTask(state)
  // Being occupied counts here although activeTask stays "idle", so the tray can say Idle while
  // its entries are blocked.
  const hasActiveInteractiveTask = activeTask !== 'idle' || state.isOccupied
  return {
    isBusy: hasActiveInteractiveTask || state.isTranscribing,
    activeTask,
    hasActiveInteractiveTask,
    hasUnsavedChanges: state.hasUnsavedChanges,
    hasMicrophonePermission: state.hasMicrophonePermission,
    hasScreenPermission: state.hasScreenPermission,
    isModelAvailable: state.isModelAvailable,
    aiServicesConfigured: state.aiServicesConfigured,
    recentFiles: [...state.recentFiles],
    isDictationEnabled,
  }
}

/**
 * The first match wins, so the order is a ranking: a recording hides a live task that runs beside
 * it.
 */
function findActiveTask(state: MenuRuntimeState): ActiveTask {
  if (state.isRecording) return 'recording'
  if (state.isGlobalRealtimeRunning) return 'global'
  if (state.isRealtimeRunning) return 'realtime'
  if (state.isDictationActive) return 'dictation'
  return 'idle'
}

interface MediaSummary {
  id: number
  name: string
  filePath: string
  isVideo?: boolean | null
  updatedAt?: string | null
}

/**
 * A record without an update time counts as accessed now, and one whose isVideo is null or left
 * out counts as audio.
 */
export function toRecentFile(media: MediaSummary): RecentFile {
  return {
    id: String(media.id),
    name: media.name,
    path: media.filePath,
    lastAccessed: media.updatedAt ? new Date(media.updatedAt).getTime() : Date.now(),
    type: media.isVideo ? 'video' : 'audio',
  }
}
