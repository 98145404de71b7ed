import { ipcDB } from '@renderer/ipc/db'
import { observeOperation } from '@renderer/services/log'
import { useSpaceStore } from '@renderer/store/space.store'
import type { DictationHistory } from '@shared/dictation/history'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { Fields } from '@shared/log/logger'
import { create, type StoreApi } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

const RECENT = 10

interface HistoryData {
  /** The dictations of the current space, the newest first. */
  histories: DictationHistory[]
  recentHistories: DictationHistory[]
  isLoading: boolean
  /** Of the last request that failed. */
  error: string | null
}

const nothing: HistoryData = { histories: [], recentHistories: [], isLoading: false, error: null }

const OUTCOMES = {
  'load-list': ['Dictation history list loaded', 'Failed to load dictation history list'],
  'load-recent': ['Recent dictation history loaded', 'Failed to load recent dictation history'],
  remove: ['Dictation history removed', 'Failed to remove dictation history'],
  'clear-all': ['All dictation history cleared', 'Failed to clear dictation history'],
} as const

function historyActions(set: StoreApi<HistoryData>['setState']) {
  /** Never rejects: a failure stands in `error`, and the lists stay as they were. */
  function request(name: keyof typeof OUTCOMES, context: Fields, work: () => Promise<void>): Promise<void> {
    const [worked, failed] = OUTCOMES[name]
    return observeOperation({
      event: `dictation.history.${name}`,
      context,
      handler: async (operation) => {
        try {
          await work()
          operation.end({ status: 'success', message: worked })
        } catch (failure) {
          const error = tryGetErrorMessage(failure)
          set({ error })
          operation.end({ status: 'fail', message: failed, extra: { error } })
        }
      },
    })
  }

  return {
    async loadList(): Promise<void> {
      set({ isLoading: true, error: null })
      const spaceId = useSpaceStore.getState().currentSpaceId
      await request('load-list', { spaceId }, async () =>
        set({ histories: await ipcDB.dictationHistory.getAll(spaceId) }),
      )
      set({ isLoading: false })
    },

    loadRecentList(): Promise<void> {
      const spaceId = useSpaceStore.getState().currentSpaceId
      return request('load-recent', { spaceId }, async () =>
        set({ recentHistories: await ipcDB.dictationHistory.getRecent(RECENT, spaceId) }),
      )
    },

    removeHistory: (historyId: number): Promise<void> =>
      request('remove', { historyId }, async () => {
        await ipcDB.dictationHistory.removeOne(historyId)
        const isOther = ({ id }: DictationHistory) => id !== historyId
        set(({ histories, recentHistories }) => ({
          histories: histories.filter(isOther),
          recentHistories: recentHistories.filter(isOther),
        }))
      }),

    /** In every space. */
    clearAll: (): Promise<void> =>
      request('clear-all', {}, async () => {
        await ipcDB.dictationHistory.clear()
        set({ histories: [], recentHistories: [] })
      }),

    clearError: () => set({ error: null }),
  }
}

type HistoryStore = HistoryData & { actions: ReturnType<typeof historyActions> }

export const useDictationHistoryStore = create<HistoryStore>()((set) => ({ ...nothing, actions: historyActions(set) }))

export const useDictationHistoryDataSelector = () =>
  useDictationHistoryStore(useShallow(({ actions, ...data }) => data))
export const useDictationHistoryActionsSelector = () => useDictationHistoryStore((store) => store.actions)
