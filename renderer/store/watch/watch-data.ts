import type { WatchTaskStatus } from '@shared/types/record-status'
import type {
  FileSystemErrorType,
  ScannedFile,
  StartupPendingConfig,
  WatchConfig,
  WatchTaskBrief,
} from '@shared/types/watch'

export type FileExplorerViewMode = 'tree' | 'grid'

export interface WatchTaskListFilter {
  /** Null for the whole history. */
  status: WatchTaskStatus | null
  search: string
  /** Creation times, as ISO text. */
  startDate: string | null
  endDate: string | null
}

export interface WatchData {
  /** Those of the current space. */
  configs: WatchConfig[]
  /** By the folder's configuration. */
  folderErrors: Record<number, { errorType: FileSystemErrorType; errorMessage: string }>
  /** The finished ones, of every space. */
  tasks: WatchTaskBrief[]
  /** Those that wait or run. A task is in one of the two lists only. */
  activeTasks: WatchTaskBrief[]
  selectedConfigId: number | null
  isLoading: boolean

  isConfigModalOpen: boolean
  /** Null while a new folder is being added. */
  editingConfigId: number | null
  preselectedFolderPath: string | null

  taskFilter: WatchTaskListFilter
  fileExplorerViewMode: FileExplorerViewMode
  expandedConfigIds: number[]

  // Files that nobody watched arrive wait for the user's choice. There are three occasions, each with its own dialog.
  startupPendingConfigs: StartupPendingConfig[]
  isStartupDialogOpen: boolean
  currentStartupConfigIndex: number
  startupSelectedFilePaths: string[]

  isResumeDialogOpen: boolean
  resumeConfigId: number | null
  resumeNewFiles: ScannedFile[]
  resumeSelectedFilePaths: string[]

  isCreateExistingFilesDialogOpen: boolean
  createExistingFilesConfigId: number | null
  createExistingFiles: ScannedFile[]
  createExistingSelectedFilePaths: string[]
}

export type SetWatch = (changes: Partial<WatchData> | ((data: WatchData) => Partial<WatchData>)) => void
export type GetWatch = () => WatchData

export const closedConfigModal = {
  isConfigModalOpen: false,
  editingConfigId: null,
  preselectedFolderPath: null,
} satisfies Partial<WatchData>

export const closedStartupFlow = {
  startupPendingConfigs: [],
  isStartupDialogOpen: false,
  currentStartupConfigIndex: 0,
  startupSelectedFilePaths: [],
} satisfies Partial<WatchData>

export const closedResumeFlow = {
  isResumeDialogOpen: false,
  resumeConfigId: null,
  resumeNewFiles: [],
  resumeSelectedFilePaths: [],
} satisfies Partial<WatchData>

export const closedExistingFilesFlow = {
  isCreateExistingFilesDialogOpen: false,
  createExistingFilesConfigId: null,
  createExistingFiles: [],
  createExistingSelectedFilePaths: [],
} satisfies Partial<WatchData>

export const nothingWatched: WatchData = {
  configs: [],
  folderErrors: {},
  tasks: [],
  activeTasks: [],
  selectedConfigId: null,
  isLoading: false,
  ...closedConfigModal,
  taskFilter: { status: null, search: '', startDate: null, endDate: null },
  fileExplorerViewMode: 'tree',
  expandedConfigIds: [],
  ...closedStartupFlow,
  ...closedResumeFlow,
  ...closedExistingFilesFlow,
}
