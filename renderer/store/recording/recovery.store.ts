import { dialogIsFree } from '@renderer/components/dialog/question'
import { ipcAction } from '@renderer/ipc/action'
import { useAnimationStore } from '@renderer/store/animation.store'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { openExportedNote } from '@renderer/utils/open-exported-note'
import { I18nKey } from '@shared/i18n/keys'
import type { ActionResult } from '@shared/types/ipc'
import type { DiscardResult, PendingRecording, RecoveryResult } from '@shared/types/recording'
import { navigate } from 'wouter/use-browser-location'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

export type RecoveryAction = 'recover' | 'recover-to-directory' | 'discard'

interface RecoveryData {
  /** True once the first look for interrupted recordings is over, whatever came of it. */
  hasCheckedStartup: boolean
  isDialogOpen: boolean
  loading: boolean
  actionLoading?: RecoveryAction
  pendingSessions: PendingRecording[]
  selectedSessionIds: string[]
}

interface CheckOptions {
  /** Opens the dialog when anything is pending. */
  forceOpen?: boolean
  preferredSessionIds?: string[]
}

const currentSpace = () => useSpaceStore.getState().actions.getCurrentSpaceId()

const idsOf = (sessions: { sessionId: string }[]) => sessions.map(({ sessionId }) => sessionId)

/** The preferred ones that are still pending; all of them when there is none. */
export function resolveSelectedSessionIds(pending: PendingRecording[], preferred: string[]): string[] {
  const found = idsOf(pending).filter((id) => preferred.includes(id))
  return found.length > 0 ? found : idsOf(pending)
}

/** The note, and also the folder when the user has chosen one. */
const showRecovered =
  (action: RecoveryAction, dialogsBefore = useWindowsStore.getState()) =>
  async ({ recovered }: RecoveryResult): Promise<void> => {
    const [first] = recovered
    if (!first) return
    const mediaActions = useMediaStore.getState().actions
    const animationActions = useAnimationStore.getState().actions
    // Its stores are many, and the first screen does without them.
    const { closeEndedDialogs } = await import('./ended-dialogs')
    closeEndedDialogs(dialogsBefore)
    await openExportedNote({
      mediaId: first.mediaId,
      noteSideType: undefined,
      mediaActions,
      animationActions,
      navigate,
    })
    if (action === 'recover-to-directory') await ipcAction.utils.openPath(first.outputDirectoryPath)
  }

function recoveryActions(set: (change: Partial<RecoveryData>) => void, get: () => RecoveryData) {
  /** What is left to do after an action. Recordings that failed are selected, so that they can be tried again. */
  async function syncPendingSessionsAfterAction(done: string[], failed: string[]) {
    const { pendingSessions, selectedSessionIds } = get()
    const remaining = selectedSessionIds.filter((id) => !done.includes(id))
    const answer = await ipcAction.recordingRecovery.listPending()
    if (answer.type === 'error') sendError(answer.message)
    const next =
      answer.type === 'success' ? answer.value : pendingSessions.filter(({ sessionId }) => !done.includes(sessionId))
    return { next, selected: resolveSelectedSessionIds(next, failed.length > 0 ? failed : remaining) }
  }

  async function run<Result extends { failed: { sessionId: string }[] }>(
    action: RecoveryAction,
    request: (sessionIds: string[]) => Promise<ActionResult<Result>>,
    idsDone: (result: Result) => string[],
    show: (result: Result) => Promise<unknown> = async () => {},
  ): Promise<void> {
    set({ actionLoading: action })
    try {
      const answer = await request(get().selectedSessionIds)
      if (answer.type === 'error') return void sendError(answer.message)
      const done = idsDone(answer.value)
      const { next, selected } = await syncPendingSessionsAfterAction(done, idsOf(answer.value.failed))
      const { recoverSuccess, discardSuccess } = I18nKey.recording.recovery
      if (done.length > 0) sendSuccess(action === 'discard' ? discardSuccess : recoverSuccess)
      set({ pendingSessions: next, selectedSessionIds: selected, isDialogOpen: next.length > 0 })
      // They are there, whether or not they can be shown just now.
      await show(answer.value).catch(() => {})
    } catch {
      sendError(I18nKey.error.somethingWentWrong)
    } finally {
      set({ actionLoading: undefined })
    }
  }

  const runRecovery = (
    action: RecoveryAction,
    request: (sessionIds: string[]) => Promise<ActionResult<RecoveryResult>>,
  ) => run(action, request, ({ recovered }) => idsOf(recovered), showRecovered(action))

  return {
    /** Answers whether any recording waits to be recovered. */
    async checkPendingSessions({ forceOpen = true, preferredSessionIds = [] }: CheckOptions = {}): Promise<boolean> {
      if (get().loading) return false
      set({ loading: true })
      try {
        const answer = await ipcAction.recordingRecovery.listPending()
        if (answer.type === 'error') {
          sendError(answer.message)
          return false
        }
        const pending = answer.value
        set({
          pendingSessions: pending,
          selectedSessionIds: resolveSelectedSessionIds(pending, preferredSessionIds),
          isDialogOpen: forceOpen && pending.length > 0,
        })
        return pending.length > 0
      } catch {
        sendError(I18nKey.error.somethingWentWrong)
        return false
      } finally {
        set({ hasCheckedStartup: true, loading: false })
      }
    },

    toggleSelectedSession(sessionId: string): void {
      const { selectedSessionIds: selected } = get()
      const isSelected = selected.includes(sessionId)
      set({ selectedSessionIds: isSelected ? selected.filter((id) => id !== sessionId) : [...selected, sessionId] })
    },

    /** The recordings stay where they are, and so does the button that leads back to them. */
    deferHandling: () => set({ isDialogOpen: false }),

    async recoverSelected(): Promise<void> {
      if (get().selectedSessionIds.length === 0) return
      await runRecovery('recover', (ids) => ipcAction.recordingRecovery.recoverSelected(ids, currentSpace()))
    },

    /** Those that are selected at first: while the folder is chosen, more may come, and then all are selected. */
    async recoverSelectedToDirectory(): Promise<void> {
      const { pendingSessions, selectedSessionIds } = get()
      const first = pendingSessions.find(({ sessionId }) => selectedSessionIds.includes(sessionId))
      if (!first) return
      const chosen = await ipcAction.file.selectFiles({
        directory: true,
        multiple: false,
        canCreateFolder: true,
        defaultPath: first.saveLocation,
      })
      const folder = chosen?.[0]
      if (!folder) return
      await runRecovery('recover-to-directory', () =>
        ipcAction.recordingRecovery.recoverSelectedToDirectory(selectedSessionIds, folder, currentSpace()),
      )
    },

    /** Whoever asks first names what the question is about: meanwhile more may come, and then all are selected. */
    async discardSelected(sessionIds = get().selectedSessionIds): Promise<void> {
      if (sessionIds.length === 0) return
      await run<DiscardResult>(
        'discard',
        () => ipcAction.recordingRecovery.discardSelected(sessionIds),
        ({ discarded }) => discarded,
      )
    },
  }
}

/** Recordings that were interrupted before their file was made. Only the main window has them. */
export const useRecordingRecoveryStore = create<RecoveryData & { actions: ReturnType<typeof recoveryActions> }>()(
  (set, get) => ({
    hasCheckedStartup: false,
    isDialogOpen: false,
    loading: false,
    pendingSessions: [],
    selectedSessionIds: [],
    actions: recoveryActions(set, get),
  }),
)

export const useRecordingRecoveryData = () => useRecordingRecoveryStore(useShallow(({ actions, ...data }) => data))
export const useRecordingRecoveryActions = () => useRecordingRecoveryStore((store) => store.actions)

/** Answers false when nothing is pending, and then no dialog is shown. */
export async function openRecordingRecoveryDialog(): Promise<boolean> {
  const isPending = await useRecordingRecoveryStore.getState().actions.checkPendingSessions({ forceOpen: false })
  // Why the recording has ended may be told just now, and nobody may be there to read it.
  void dialogIsFree().then(() =>
    useRecordingRecoveryStore.setState(({ pendingSessions }) => ({ isDialogOpen: pendingSessions.length > 0 })),
  )
  return isPending
}

export async function openRecordingRecoveryDialogOrNotify(
  fallbackKey: string = I18nKey.error.recordSaveFailed,
): Promise<boolean> {
  const isOpen = await openRecordingRecoveryDialog()
  if (!isOpen) sendError(fallbackKey)
  return isOpen
}
