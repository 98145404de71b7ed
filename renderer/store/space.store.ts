import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { Fields } from '@shared/log/logger'
import type { OperationCollector } from '@shared/log/observe'
import type { Space, SpaceDataType, SpaceFields } from '@shared/types/records'
import { create, type StoreApi } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { savedAs } from './persistence'

const SORT_KEYS = ['name', 'createdAt', 'updatedAt'] as const
export type SpaceSortBy = (typeof SORT_KEYS)[number]
export const DEFAULT_SPACE_SORT_BY: SpaceSortBy = 'createdAt'
export const isValidSpaceSortBy = (value: unknown): value is SpaceSortBy => SORT_KEYS.some((key) => key === value)

export interface SpaceSwitchResult {
  success: true
}

interface SpaceData {
  spaces: Space[]
  /** 0 on a first start, until the list is loaded. */
  currentSpaceId: number
  isLoading: boolean
  isLoadingCounts: boolean
  /** The translation key of the last failure. */
  error: string | null
  searchQuery: string
  spaceSortBy: SpaceSortBy
  mediaCounts: Record<number, number>
}

type SpaceStore = SpaceData & { actions: ReturnType<typeof spaceActions> }

const noSpaces: SpaceData = {
  spaces: [],
  currentSpaceId: 0,
  isLoading: false,
  isLoadingCounts: false,
  error: null,
  searchQuery: '',
  spaceSortBy: DEFAULT_SPACE_SORT_BY,
  mediaCounts: {},
}

/** The log's words for each request: when it worked, and when it failed. */
const OUTCOMES = {
  'space.list.load': ['Space list loaded', 'Failed to load space list'],
  'space.add': ['Space added', 'Failed to add space'],
  'space.update-name': ['Space name updated', 'Failed to update space name'],
  'space.update-description': ['Space description updated', 'Failed to update space description'],
  'space.update': ['Space updated', 'Failed to update space'],
  'space.remove': ['Space removed', 'Failed to remove space'],
  'space.move-data': ['Space data moved', 'Failed to move space data'],
  'space.media-counts.load': ['Space media counts loaded', 'Failed to load space media counts'],
} as const

function spaceActions(set: StoreApi<SpaceData>['setState'], get: () => SpaceData) {
  function request<Result>(
    event: keyof typeof OUTCOMES,
    context: Fields,
    work: (operation: OperationCollector) => Promise<Result>,
  ): Promise<Result> {
    const [worked, failed] = OUTCOMES[event]
    return observeOperation({
      event,
      context,
      handler: async (operation) => {
        try {
          const result = await work(operation)
          operation.end({ status: 'success', message: worked })
          return result
        } catch (error) {
          set({ error: I18nKey.space.messages.switchFailed })
          operation.end({ status: 'fail', message: failed, extra: { error: tryGetErrorMessage(error) } })
          throw error
        }
      },
    })
  }

  const patch = (id: number, fields: Partial<SpaceFields>) => {
    const given = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))
    set({ spaces: get().spaces.map((space) => (space.id === id ? { ...space, ...given } : space)) })
  }
  const getCurrentSpace = () => get().spaces.find(({ id }) => id === get().currentSpaceId)
  const getDefaultSpace = () => get().spaces.find(({ isDefault }) => isDefault)
  const getCurrentSpaceId = () => get().currentSpaceId || (getDefaultSpace()?.id ?? 0)
  const goToDefaultSpace = () => set({ currentSpaceId: getDefaultSpace()?.id ?? get().currentSpaceId })

  return {
    getCurrentSpace,
    getDefaultSpace,
    getCurrentSpaceId,
    setSearchQuery: (searchQuery: string) => set({ searchQuery }),
    setSpaceSortBy: (spaceSortBy: SpaceSortBy) => set({ spaceSortBy }),
    clearError: () => set({ error: null }),

    /** Never throws: a failure is logged and stands in `error`, and the saved list goes on being shown. */
    async loadList(): Promise<void> {
      set({ isLoading: true, error: null })
      await request('space.list.load', {}, async (operation) => {
        const spaces = await ipcDB.space.getAll()
        set({ spaces })
        if (!getCurrentSpace()) goToDefaultSpace()
        operation.addContext({ total: spaces.length })
      }).catch(() => {})
      set({ isLoading: false })
    },

    addSpace: (fields: SpaceFields) =>
      request('space.add', {}, async (operation) => {
        const space = await ipcDB.space.addOne(fields)
        set({ spaces: [...get().spaces, space] })
        operation.addContext({ spaceId: space.id })
        return space
      }),

    updateSpaceName: (spaceId: number, name: string) =>
      request('space.update-name', { spaceId }, async () => {
        await ipcDB.space.updateName(spaceId, name)
        patch(spaceId, { name })
      }),

    updateSpaceDescription: (spaceId: number, description: string) =>
      request('space.update-description', { spaceId }, async () => {
        await ipcDB.space.updateDescription(spaceId, description)
        patch(spaceId, { description })
      }),

    updateSpace: (spaceId: number, { name, description }: Partial<SpaceFields>) =>
      request('space.update', { spaceId }, async () => {
        await ipcDB.space.updateSpace(spaceId, { name, description })
        patch(spaceId, { name, description })
      }),

    removeSpace: (spaceId: number) =>
      request('space.remove', { spaceId }, async () => {
        await ipcDB.space.remove(spaceId)
        set({ spaces: get().spaces.filter(({ id }) => id !== spaceId) })
        if (get().currentSpaceId === spaceId) goToDefaultSpace()
      }),

    /** The caller reloads its own list. */
    moveDataToSpace: (dataType: SpaceDataType, dataId: number, targetSpaceId: number) =>
      request('space.move-data', { dataType, dataId, targetSpaceId }, () =>
        ipcDB.space.moveDataToSpace(dataType, dataId, targetSpaceId),
      ),

    setCurrentSpace(spaceId: number): void {
      set({ currentSpaceId: spaceId })
      OBS_LOGGER.info({ event: 'space.current.set', message: 'Current space updated', context: { spaceId } })
    },

    /** File transcriptions go on. The main window reloads its lists when `currentSpaceId` changes. */
    switchSpace: (targetSpaceId: number) =>
      observeOperation<SpaceSwitchResult>({
        event: 'space.switch',
        context: { targetSpaceId },
        handler: (operation) => {
          const from = getCurrentSpaceId()
          if (from === targetSpaceId) {
            const context = { currentSpaceId: from, reason: 'same-space' }
            operation.end({ status: 'cancel', message: 'Space switch skipped', context })
          } else {
            set({ currentSpaceId: targetSpaceId, error: null })
            operation.end({ status: 'success', message: 'Space switched', context: { from, to: targetSpaceId } })
          }
          return { success: true }
        },
      }),

    async loadMediaCounts(): Promise<Record<number, number>> {
      set({ isLoadingCounts: true, error: null })
      let mediaCounts: Record<number, number> = {}
      try {
        mediaCounts = await request('space.media-counts.load', {}, () => ipcDB.space.getAllSpaceMediaCounts())
        return mediaCounts
      } finally {
        set({ mediaCounts, isLoadingCounts: false })
      }
    },
  }
}

export const useSpaceStore = create<SpaceStore>()(
  persist(
    (set, get): SpaceStore => ({ ...noSpaces, actions: spaceActions(set, get) }),
    savedAs<SpaceStore>('space-storage', {
      transient: ['isLoading', 'isLoadingCounts', 'error', 'searchQuery'],
      checks: { spaceSortBy: isValidSpaceSortBy },
    }),
  ),
)

export const useSpaceDataSelector = () => useSpaceStore(useShallow(({ actions, ...data }) => data))
export const useSpaceActionsSelector = () => useSpaceStore((store) => store.actions)
