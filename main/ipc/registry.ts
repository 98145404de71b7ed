/*
 * Builds the three registries of operations that pages may call, and derives from them the types
 * of those calls. `group` ties each listed name to its owner; a name wrapped in `withSender` has
 * the calling page added as its last argument, while a bare name gets the arguments as they were
 * sent. The keys matter beyond this point: the observation lists name operations as
 * `group.method`, so a renamed key has to be renamed there too. Where two groups are spread into
 * one, as for `windows`, a name in both would be taken from the later one.
 */
import { cacheAction } from '@main/capture/cache/cache.action'
import { ffmpegForPages } from '@main/capture/ffmpeg.action'
import { recordingAction } from '@main/capture/recording.action'
import { featureAction } from '@main/core/feature.action'
import { syncStoreAction } from '@main/core/store-sync/sync-store.action'
import { utilsAction } from '@main/core/utils.action'
import { fileTranscribeAction } from '@main/engines/file-transcribe.action'
import { speakerDiarizationAction } from '@main/engines/ml-engine/diarization/speaker-diarization.action'
import { mlEngineTranscribeAction } from '@main/engines/ml-engine/ml-engine-transcribe.action'
import { transcriptionLimiterAction } from '@main/engines/transcription-limiter.action'
import { whisperTranscribeAction } from '@main/engines/whisper/whisper-transcribe.action'
import { whisperUtils } from '@main/engines/whisper/whisper-utils.action'
import { mediaAction } from '@main/library/media.action'
import { noteAction } from '@main/library/note.action'
import { runHistoryAction } from '@main/library/run-history.action'
import { spaceAction } from '@main/library/space.action'
import { linkTranscriptionAction } from '@main/link/link-transcription.action'
import { downloadAction } from '@main/models/download.action'
import { fileAction } from '@main/models/file.action'
import { appActions } from '@main/shell/app.action'
import { i18nUtils } from '@main/shell/quit/i18n-utils.action'
import { trayAction } from '@main/shell/tray/tray.action'
import { updaterAction } from '@main/shell/updater/updater.action'
import { welcomeAction } from '@main/shell/updater/welcome.action'
import { windowManager } from '@main/shell/windows/window-manager'
import { windowsAction } from '@main/shell/windows/windows.action'
import { group, type Registry, withSender } from './group'

export type { PageCalls } from './group'

// Everything that a page may call. A method that is not named here cannot be reached.

export const IPC = {
  fileTranscribe: group(fileTranscribeAction, withSender('runWithParams'), 'stop', 'clearRunningInfo'),
  transcriptionLimiter: group(
    transcriptionLimiterAction,
    withSender('acquireSlot'),
    'releaseSlot',
    'getStatus',
    'setSharedLimit',
  ),
  whisperTranscribe: group(whisperTranscribeAction, 'detectLanguage'),
  whisperUtils: group(
    whisperUtils,
    'getWhisperGPUEngine',
    'setWhisperGPUEngine',
    'isNeedDownloadCudaLibs',
    'downloadCUDA',
    'cancelDownloadCUDA',
  ),
  ffmpeg: group(ffmpegForPages, 'getMediaInfo', 'convertToWavWithName'),
  recording: group(
    recordingAction,
    'checkMicrophonePermission',
    'checkScreenCaptureAccess',
    'openMicrophonePermissionSettings',
    'openScreenRecordingPermissionSettings',
  ),
  cache: group(cacheAction, 'validateDirectory', 'ensureCacheDirectory', 'clearCacheDirectory', 'getCacheSize'),

  mlEngineTranscribe: group(mlEngineTranscribeAction, 'stop', 'getLog', 'clearRunningInfo'),
  speakerDiarization: group(speakerDiarizationAction, 'isAvailable', withSender('run'), 'stop'),
  download: group(downloadAction, withSender('file'), 'cancel', 'testProxyConnection'),
  file: group(
    fileAction,
    'selectFiles',
    'save',
    'exists',
    'existsBatch',
    'remove',
    'mkdir',
    'readText',
    'writeTextFile',
    'saveBufferFile',
    'getFileSize',
    'moveFile',
    'join',
    'joinCssFile',
    'basename',
    'hashFile',
    'compare',
    'getFileContentFingerprint',
    'scanFolder',
    'getWhisperModelManifest',
    'getRealtimeModelManifest',
    'getCachedWhisperModelManifest',
    'getCachedRealtimeModelManifest',
    'refreshModelManifests',
    'readModelFolder',
    'rescanModelFolder',
    'importWhisperModel',
    'moveFolderFilesToNewLocation',
    'deleteModel',
    'isModelInUse',
    'warmupAsrModel',
    'checkLegacyNCNNModels',
    'hasNCNNFiles',
    'cleanupLegacyModels',
  ),

  app: group(
    appActions,
    'confirmCloseApp',
    'quit',
    'openDevTools',
    'syncRuntimeConfig',
    'updateMenuLanguage',
    'updateMenuRuntimeState',
    'getApplicationMenu',
    withSender('runMenuItem'),
  ),
  i18nUtils: group(i18nUtils, 'setQuitConfirm'),
  tray: group(trayAction, 'hasTrayHost', 'updateTrayLanguage', 'updateTrayI18n', 'triggerMenuAction'),
  updater: group(
    updaterAction,
    'init',
    'isEnabled',
    'checkUpdate',
    'downloadUpdate',
    'setAutoUpdate',
    'quitAndInstall',
    'installNextTime',
  ),
  welcome: group(welcomeAction, 'getStatus', 'markSeen'),
  windows: {
    ...group(
      windowsAction,
      'openChildWindow',
      'closeWindow',
      'toggleDevTools',
      withSender('requestClose'),
      withSender('getFrameState'),
    ),
    ...group(
      windowManager,
      'isWindowVisible',
      'hideWindow',
      'updateWindowTitle',
      'setAlwaysOnTop',
      'toggleDisplayWindow',
      'toggleMaximizedWindow',
      'animateWindowBounds',
      'setWindowBounds',
      'setWindowSizeInstantly',
      'setIgnoreMouseEvents',
      'setOpacity',
      'toggleWindowVisibility',
    ),
  },
  utils: group(
    utilsAction,
    'unpackZip',
    'showInFolder',
    'openPath',
    'clipboard',
    'systemNotification',
    'openLink',
    'openAudioCacheDir',
    'showAudioCacheFile',
    'resolveFinalCachePath',
    'getSystemInfo',
    'getMachineId',
    'getLogFileContent',
    'getLogDir',
    'getDictationLogFileContent',
    'getRecentSystemPowerEvents',
    'getDictationLogFileName',
    'resolveDictationLogPath',
    'findLatestDictationLogPath',
  ),
  feature: group(
    featureAction,
    'getFeatureFlags',
    'isFeatureEnabled',
    'getTheme',
    'setTheme',
    'getTrayEnabled',
    'setTrayEnabled',
  ),
  linkTranscription: group(
    linkTranscriptionAction,
    'updateDownloadConfig',
    'getDownloadConfig',
    'getProxyCredentialState',
    'revealProxyPassword',
  ),
} satisfies Registry

/**
 * Every entry here is a bare name, so these methods get the page's arguments unchanged and never
 * learn which page called. Should one of them gain a `Sender` as its last parameter, the type
 * check rejects the bare name until it is wrapped in `withSender`. Naming a method is what exposes
 * it: `runHistoryAction.addAll`, which the batch import uses, is not listed and so is out of reach
 * for pages. Equal names such as `getAll` don't clash, because each group is a record of its own.
 */
export const dbHandler = {
  media: group(
    mediaAction,
    'getAllLight',
    'getLightRows',
    'getRecentMedia',
    'getAll',
    'getOne',
    'getMediaBy',
    'findByFilePath',
    'addOne',
    'addOneRealtime',
    'ensureWavCache',
    'cancelWavCache',
    'updateName',
    'updateFilePath',
    'updateCurrentRunHistoryId',
    'updateSummaryDirect',
    'updateDetectedLanguage',
    'remove',
    'removeWithFile',
  ),
  runHistory: group(
    runHistoryAction,
    'getOne',
    'getByMediaId',
    'getAll',
    'addOne',
    'run',
    'cancelWaiting',
    'finishRun',
    'failRun',
    'updateParams',
    'removeOne',
    'editSegment',
    'batchEditSegments',
    'mergeSegment',
    'removeSegment',
    'editTranslation',
    'storeTypedSegment',
    'storeTypedTranslation',
    'setTranslation',
  ),
  note: group(noteAction, 'getOne', 'getByMediaId', 'getAll', 'setContent'),
  space: group(
    spaceAction,
    'getAll',
    'getOne',
    'getDefault',
    'addOne',
    'updateName',
    'updateDescription',
    'updateSpace',
    'remove',
    'moveDataToSpace',
    'getSpaceDataCounts',
    'getAllSpaceDataCounts',
    'getAllSpaceMediaCounts',
  ),
} satisfies Registry

/**
 * The two `emit` methods get the calling page as their last argument, and `group` finds its place
 * by the method's `length`. For a method `(a, sender)` the length is 2, so one page argument is
 * taken: a page that sends none leaves `a` undefined, and one that sends three loses the last two.
 * A default value would break this: `(a, b = 1, sender)` has length 1, so the sender would arrive
 * as `a`.
 */
export const syncHandler = {
  store: group(
    syncStoreAction,
    'getDictationConfig',
    'getDefaultDictationConfig',
    'getWhisperStreamParams',
    'getSherpaStreamParams',
    'getEngineType',
    withSender('emitDictationUpdate'),
    withSender('emitConfigUpdate'),
  ),
} satisfies Registry

/**
 * These types carry the exact group names, method names and signatures, which `PageCalls` turns
 * into what a page sees: a promise for each result, and no trailing `Sender`. This works because
 * the registries are checked with `satisfies`; annotated as `Registry`, they would accept any
 * string as a name and lose every signature.
 */
export type Actions = typeof IPC
export type DatabaseActions = typeof dbHandler
export type SyncActions = typeof syncHandler
