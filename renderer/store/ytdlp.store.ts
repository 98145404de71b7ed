import { ipcAction } from '@renderer/ipc/action'
import type { YtDlpStatus, YtDlpUpdateCheck } from '@shared/link/downloader'
import type { LinkTask } from '@shared/link/task'
import type { DownloadProgress } from '@shared/types/download'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

export type InstallationPhase = 'idle' | 'preparing' | 'downloading' | 'postProcessing'

interface Installation {
  opened: boolean
  isDownloading: boolean
  /** The program has arrived and is being put in place. */
  isProcessing: boolean
  /** Whole percent. */
  progress: number
  progressData: DownloadProgress | null
  /** The dialog was closed while the installation goes on. */
  backgrounded: boolean
  phase: InstallationPhase
}

interface YtDlpData extends Installation {
  status: (YtDlpStatus & Partial<YtDlpUpdateCheck>) | null
  mode: 'install' | 'update'
  isCheckingUpdates: boolean
}

const noInstallation: Installation = {
  opened: false,
  isDownloading: false,
  isProcessing: false,
  progress: 0,
  progressData: null,
  backgrounded: false,
  phase: 'idle',
}

function ytDlpActions(set: (changes: Partial<YtDlpData>) => void, get: () => YtDlpData) {
  /** Asks for the newest release. While that is being looked up, a second call answers at once. */
  async function refreshStatus(): Promise<void> {
    if (get().isCheckingUpdates) return
    set({ isCheckingUpdates: true })
    try {
      set({ status: await ipcAction.ytdlp.checkForUpdates() })
    } finally {
      set({ isCheckingUpdates: false })
    }
  }

  return {
    refreshStatus,
    /** Looks only at this computer. */
    async loadStatus(): Promise<void> {
      set({ status: await ipcAction.ytdlp.getStatus() })
    },
    isCheckingUpdates: () => get().isCheckingUpdates,

    openModal(mode: YtDlpData['mode']): void {
      set({ ...(get().phase === 'idle' && noInstallation), mode, opened: true, backgrounded: false })
    },
    dismissModal: () => set({ opened: false, backgrounded: get().phase !== 'idle' }),

    /** Its outcome comes as an event. It fails only when nothing could be started. */
    async startDownload(): Promise<void> {
      set({ ...noInstallation, opened: true, isDownloading: true, phase: 'preparing' })
      try {
        await ipcAction.ytdlp.downloadLatest()
        await refreshStatus()
      } catch (error) {
        set({ isDownloading: false, backgrounded: false, phase: 'idle' })
        throw error
      }
    },

    setProgress(value: number | DownloadProgress): void {
      const progress = Math.min(100, Math.max(0, Math.round(typeof value === 'number' ? value : value.percentage)))
      const { phase, progressData: known } = get()
      const progressData = typeof value === 'number' ? known && { ...known, percentage: progress } : value
      const hasBegun = progress > 0 && phase !== 'postProcessing'
      set({ progress, progressData, phase: hasBegun ? 'downloading' : phase })
    },
    markProcessing: () => set({ isDownloading: false, isProcessing: true, phase: 'postProcessing' }),
    endInstallation: () => set(noInstallation),
  }
}

/** The program that fetches links, and its installation. */
export const useYtDlpStore = create<YtDlpData & { actions: ReturnType<typeof ytDlpActions> }>()((set, get) => ({
  ...noInstallation,
  status: null,
  mode: 'install',
  isCheckingUpdates: false,
  actions: ytDlpActions((changes) => void set(changes), get),
}))

export const useYtDlpDataSelector = () => useYtDlpStore(useShallow(({ actions, ...data }) => data))
export const useYtDlpActionsSelector = () => useYtDlpStore((store) => store.actions)

/** The program must not be replaced while it runs. */
export function hasYtDlpProcessActiveTasks(tasks: Pick<LinkTask, 'status'>[]): boolean {
  return tasks.some(({ status }) => status === Status.Recognizing || status === Status.Downloading)
}
