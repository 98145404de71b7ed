import { ipcDB } from '@renderer/ipc/db'
import { observeOperation } from '@renderer/services/log'
import { useSpaceStore } from '@renderer/store/space.store'
import type { DictationHistory, DictationPage } from '@shared/dictation/history'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { Fields } from '@shared/log/logger'
import { create, type StoreApi } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

const RECENT = 10
const DICTATIONS_OF_PAGE = 10

interface HistoryData {
  /** One page of the dictations of the current space, the newest first. */
  histories: DictationHistory[]
  /** Of all pages. */
  total: number
  page: Required<DictationPage>
  recentHistories: DictationHistory[]
  isLoading: boolean
  /** Of the last request that failed. */
  error: string | null
}

const nothing: HistoryData = {
  histories: [],
  total: 0,
  page: { search: '', offset: 0, limit: DICTATIONS_OF_PAGE },
  recentHistories: [],
  isLoading: false,
  error: null,
}

const OUTCOMES = {
  'load-list': ['Dictation history list loaded', 'Failed to load dictation history list'],
  'load-recent': ['Recent dictation history loaded', 'Failed to load recent dictation history'],
  remove: ['Dictation history removed', 'Failed to remove dictation history'],
  'clear-all': ['All dictation history cleared', 'Failed to clear dictation history'],
} as const

function historyActions(set: StoreApi<HistoryData>['setState'], get: () => HistoryData) {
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

  /** Begins anew; or turns to another page or search, or reads the same page again. */
  async function loadList(change?: Partial<DictationPage>): Promise<void> {
    if (!change) set({ histories: [], total: 0, page: nothing.page })
    const page = { ...get().page, ...change }
    set({ page, isLoading: true, error: null })
    const spaceId = useSpaceStore.getState().currentSpaceId
    const isCurrent = () => get().page === page
    await request('load-list', { spaceId }, async () => {
      const { total, data } = await ipcDB.dictationHistory.getPage(spaceId, page)
      if (isCurrent()) set({ total, histories: data })
    })
    if (!isCurrent()) return
    set({ isLoading: false })
    // The last page may have lost its last row.
    const { total } = get()
    if (total > 0 && page.offset >= total) await loadList({ offset: total - 1 - ((total - 1) % page.limit) })
  }

  return {
    loadList,

    loadRecentList(): Promise<void> {
      const spaceId = useSpaceStore.getState().currentSpaceId
      return request('load-recent', { spaceId }, async () =>
        set({ recentHistories: await ipcDB.dictationHistory.getRecent(RECENT, spaceId) }),
      )
    },

    removeHistory: (historyId: number): Promise<void> =>
      request('remove', { historyId }, async () => {
        await ipcDB.dictationHistory.removeOne(historyId)
        set(({ recentHistories }) => ({ recentHistories: recentHistories.filter(({ id }) => id !== historyId) }))
        await loadList({})
      }),

    /** In every space. */
    clearAll: (): Promise<void> =>
      request('clear-all', {}, async () => {
        await ipcDB.dictationHistory.clear()
        set({ histories: [], total: 0, recentHistories: [] })
      }),

    clearError: () => set({ error: null }),
  }
}

type HistoryStore = HistoryData & { actions: ReturnType<typeof historyActions> }

export const useDictationHistoryStore = create<HistoryStore>()((set, get) => ({
  ...nothing,
  actions: historyActions(set, get),
}))

export const useDictationHistoryDataSelector = () =>
  useDictationHistoryStore(useShallow(({ actions, ...data }) => data))
export const useDictationHistoryActionsSelector = () => useDictationHistoryStore((store) => store.actions)
