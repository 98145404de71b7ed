/*
 * Keeps the list of spaces, the current one and the state of its requests, and saves the lasting
 * part between starts. Most changes to stored spaces go through `request`, which logs the outcome,
 * sets `error` and throws again; the local list is changed only after the request has worked.
 * Changing the space has its own path: a precheck, a decision about blocking tasks, the change of
 * watchers and then the new `currentSpaceId`. Components read data and actions through the two
 * selectors at the end.
 */
import { ipcAction } from '@renderer/ipc/action'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER, observeOperation } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { Fields } from '@shared/log/logger'
import type { OperationCollector } from '@shared/log/observe'
import type { Space, SpaceDataType, SpaceFields } from '@shared/types/records'
import type { SpaceSwitchPrecheck } from '@shared/types/watch'
import { create, type StoreApi } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { savedAs } from './persistence'

/**
 * The type and the check at run time both come from this list, so a new key needs adding only
 * here.
 */
const SORT_KEYS = ['name', 'createdAt', 'updatedAt'] as const
export type SpaceSortBy = (typeof SORT_KEYS)[number]
export const DEFAULT_SPACE_SORT_BY: SpaceSortBy = 'createdAt'
export const isValidSpaceSortBy = (value: unknown): value is SpaceSortBy => SORT_KEYS.some((key) => key === value)

/** Tasks of the old space can hold the change up. A failure is a translation key. */
export type SpaceSwitchResult =
  | { success: true }
  | { success: false; reason: 'link-running' | 'watch-running'; precheck: SpaceSwitchPrecheck }
  | { success: false; errorKey: string }

/**
 * Both fields serve the decision alone. A given precheck is used as it stands, without asking
 * again, and the ids are not passed on to the watchers.
 */
interface SpaceSwitchOptions {
  /** What `precheckSpaceSwitch` answered, when the caller has asked already. */
  precheck?: SpaceSwitchPrecheck
  /** The running tasks of watched folders that the user agreed to stop. */
  stopWatchTaskIds?: readonly number[]
}

/**
 * The answer for a change to the space one is already in, given without a request.
 */
const nothingRunning: SpaceSwitchPrecheck = {
  activeWatcherCount: 0,
  watchRunningTaskIds: [],
  watchRunningTaskCount: 0,
  linkBlockingTaskIds: [],
  linkBlockingTaskCount: 0,
}

interface SpaceData {
  spaces: Space[]
  /** 0 on a first start, until the list is loaded. */
  currentSpaceId: number
  isLoading: boolean
  isSwitchingSpace: boolean
  isLoadingCounts: boolean
  /** The translation key of the last failure. */
  error: string | null
  searchQuery: string
  spaceSortBy: SpaceSortBy
  mediaCounts: Record<number, number>
}

/**
 * The type of the actions is taken from what `spaceActions` returns, so there is no second
 * declaration to keep in step.
 */
type SpaceStore = SpaceData & { actions: ReturnType<typeof spaceActions> }

const noSpaces: SpaceData = {
  spaces: [],
  currentSpaceId: 0,
  isLoading: false,
  isSwitchingSpace: false,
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

/** Links cannot be stopped for a change of space: each would have to start over. */
function blockerOf(precheck: SpaceSwitchPrecheck, agreedToStop: readonly number[] = []) {
  // Links are looked at first, so agreeing to stop every watch task does not help while one link
  // is at work.
  if (precheck.linkBlockingTaskCount > 0) return 'link-running'
  // Each running id must have been agreed to: with 5 and 7 running, [5] is refused and [5, 7, 9]
  // is enough. With nothing running, `every` is true of the empty list and nothing blocks.
  return precheck.watchRunningTaskIds.every((id) => agreedToStop.includes(id)) ? undefined : 'watch-running'
}

/**
 * `get` is called anew after each wait, so that changes made in the meantime are built upon and
 * not overwritten.
 */
function spaceActions(set: StoreApi<SpaceData>['setState'], get: () => SpaceData) {
  // Wraps `work` so that its result is passed through and its failure is recorded before it
  // reaches the caller. `work` receives the operation to add context that is known only later,
  // such as the number of spaces loaded.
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
          // All requests share this one key; what went wrong in particular is found only in the
          // log.
          set({ error: I18nKey.space.messages.switchFailed })
          operation.end({ status: 'fail', message: failed, extra: { error: tryGetErrorMessage(error) } })
          // Callers depend on the rejection to learn of the failure. `loadList` is the one that
          // swallows it.
          throw error
        }
      },
    })
  }

  const patch = (id: number, fields: Partial<SpaceFields>) => {
    // A spread would copy `undefined` over the value that is there. With `{ name: 'Office',
    // description: undefined }` only the name changes; null and an empty text are kept as real
    // values.
    const given = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))
    set({ spaces: get().spaces.map((space) => (space.id === id ? { ...space, ...given } : space)) })
  }
  // Undefined when the id is 0 or belongs to a space that is not in the list.
  const getCurrentSpace = () => get().spaces.find(({ id }) => id === get().currentSpaceId)
  const getDefaultSpace = () => get().spaces.find(({ isDefault }) => isDefault)
  // 0 counts as not chosen and gives way to the default space. The answer is 0 only when the list
  // has no default either. An id that is set is returned even if its space is not in the list.
  const getCurrentSpaceId = () => get().currentSpaceId || (getDefaultSpace()?.id ?? 0)
  // Without a default in the list the id stays as it is.
  const goToDefaultSpace = () => set({ currentSpaceId: getDefaultSpace()?.id ?? get().currentSpaceId })

  /** What would be interrupted in the space that is left. */
  const precheckSpaceSwitch = async (targetSpaceId: number): Promise<SpaceSwitchPrecheck> =>
    targetSpaceId === getCurrentSpaceId() ? nothingRunning : ipcAction.watch.getSpaceSwitchPrecheck(getCurrentSpaceId())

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
        // Must follow the `set` above, since both functions search the stored list. It covers a
        // first start with 0 as well as a saved id whose space no longer exists.
        if (!getCurrentSpace()) goToDefaultSpace()
        operation.addContext({ total: spaces.length })
      }).catch(() => {})
      // The rejection has been caught by now, so this runs after success and failure alike.
      set({ isLoading: false })
    },

    addSpace: (fields: SpaceFields) =>
      request('space.add', {}, async (operation) => {
        const space = await ipcDB.space.addOne(fields)
        // The new space goes to the end of the list as the request returned it, with the id it was
        // given there.
        set({ spaces: [...get().spaces, space] })
        operation.addContext({ spaceId: space.id })
        return space
      }),

    updateSpaceName: (spaceId: number, name: string) =>
      request('space.update-name', { spaceId }, async () => {
        // The request comes first: if it fails, `patch` is not reached and the list still shows
        // the old name.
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
        // A field that was left out arrives here as `undefined`, which `patch` drops.
        patch(spaceId, { name, description })
      }),

    removeSpace: (spaceId: number) =>
      request('space.remove', { spaceId }, async () => {
        await ipcDB.space.remove(spaceId)
        // The space is taken out before a default is looked for, so the removed one cannot be
        // chosen again.
        set({ spaces: get().spaces.filter(({ id }) => id !== spaceId) })
        if (get().currentSpaceId === spaceId) goToDefaultSpace()
      }),

    /** The caller reloads its own list. */
    moveDataToSpace: (dataType: SpaceDataType, dataId: number, targetSpaceId: number) =>
      request('space.move-data', { dataType, dataId, targetSpaceId }, () =>
        ipcDB.space.moveDataToSpace(dataType, dataId, targetSpaceId),
      ),

    // Sets the id and nothing more: it makes no precheck and does not call the watchers, as
    // `switchSpace` does.
    setCurrentSpace(spaceId: number): void {
      set({ currentSpaceId: spaceId })
      OBS_LOGGER.info({ event: 'space.current.set', message: 'Current space updated', context: { spaceId } })
    },

    precheckSpaceSwitch,

    /** Never throws. File transcriptions go on, and the main window shows the new space once `currentSpaceId` changes. */
    switchSpace: (targetSpaceId: number, options: SpaceSwitchOptions = {}) =>
      observeOperation<SpaceSwitchResult>({
        event: 'space.switch',
        context: { targetSpaceId },
        handler: async (operation) => {
          // Resolved once and kept, because the catch below has to return to it. While the stored
          // id is 0, this is the default space.
          const from = getCurrentSpaceId()
          const context = { from, to: targetSpaceId }
          // Answered before the `try`, so neither `isSwitchingSpace` nor an earlier `error` is
          // touched.
          if (from === targetSpaceId) {
            const reason = { currentSpaceId: from, reason: 'same-space' }
            operation.end({ status: 'cancel', message: 'Space switch skipped', context: reason })
            return { success: true }
          }
          set({ isSwitchingSpace: true, error: null })
          try {
            const precheck = options.precheck ?? (await precheckSpaceSwitch(targetSpaceId))
            const blocker = blockerOf(precheck, options.stopWatchTaskIds)
            if (blocker) {
              const { linkBlockingTaskCount, watchRunningTaskCount } = precheck
              const counts = { linkBlockingTaskCount, watchRunningTaskCount }
              const message = `Space switch blocked by ${blocker === 'link-running' ? 'link' : 'watch'} tasks`
              operation.end({ status: 'cancel', message, context: { ...context, ...counts } })
              // The precheck goes back with the refusal, so the caller can ask the user about
              // those tasks and call again with the ids agreed to. The `finally` still runs on
              // this return.
              return { success: false, reason: blocker, precheck }
            }
            // Past the check above, tasks that still run are ones the user has agreed to stop.
            const stopOldSpaceTasks = precheck.watchRunningTaskCount > 0
            // Whoever follows `currentSpaceId` has the new space's folders watched.
            const watchers = { stopOldSpaceTasks, entersLater: true }
            // Started here but not awaited, so the next lines can decide whether the new space is
            // shown before or after it ends.
            const leaving = ipcAction.watch.switchSpaceWatchers(from, targetSpaceId, watchers)
            // Full folders take seconds to be let go, for which nobody need wait.
            if (stopOldSpaceTasks) await leaving
            set({ currentSpaceId: targetSpaceId })
            // Keeps the result and `isSwitchingSpace` open until the watchers are done, and brings
            // a late failure into the catch. If it was awaited above, this adds nothing.
            await leaving
            operation.end({ status: 'success', message: 'Space switched', context })
            return { success: true }
          } catch (error) {
            const errorKey = I18nKey.space.messages.switchFailed
            // The id may already be that of the new space, when nothing had to be stopped; setting
            // `from` takes that back.
            set({ error: errorKey, currentSpaceId: from })
            const extra = { error: tryGetErrorMessage(error) }
            operation.end({ status: 'fail', message: 'Failed to switch space', context, extra })
            return { success: false, errorKey }
          } finally {
            set({ isSwitchingSpace: false })
          }
        },
      }),

    /** Files from watched folders that are being transcribed, in any space. */
    async checkRunningTasks(): Promise<{ hasRunningTasks: boolean; count: number }> {
      // The count is asked for only if something runs. A failure is logged and answered like no
      // running tasks, so the caller gets no rejection.
      try {
        const hasRunningTasks = await ipcAction.watch.hasRunningTasks()
        return { hasRunningTasks, count: hasRunningTasks ? await ipcAction.watch.getRunningTasksCount() : 0 }
      } catch (error) {
        const extra = { error: tryGetErrorMessage(error) }
        OBS_LOGGER.error({ event: 'space.tasks.check', message: 'Failed to check running tasks', extra })
        return { hasRunningTasks: false, count: 0 }
      }
    },

    async loadMediaCounts(): Promise<Record<number, number>> {
      set({ isLoadingCounts: true, error: null })
      // Stays empty unless the request works, so a failure replaces the earlier counts with none.
      // While loading, the earlier ones remain.
      let mediaCounts: Record<number, number> = {}
      try {
        mediaCounts = await request('space.media-counts.load', {}, () => ipcDB.space.getAllSpaceMediaCounts())
        return mediaCounts
      } finally {
        // Runs before the result or the rejection reaches the caller, who thus finds the store up
        // to date.
        set({ mediaCounts, isLoadingCounts: false })
      }
    },
  }
}

/**
 * The `transient` fields start afresh each time, so a start in the middle of a load does not leave
 * a flag standing. A saved sort order that fails its check gives way to the default.
 */
export const useSpaceStore = create<SpaceStore>()(
  persist(
    (set, get): SpaceStore => ({ ...noSpaces, actions: spaceActions(set, get) }),
    savedAs<SpaceStore>('space-storage', {
      transient: ['isLoading', 'isSwitchingSpace', 'isLoadingCounts', 'error', 'searchQuery'],
      checks: { spaceSortBy: isValidSpaceSortBy },
    }),
  ),
)

/**
 * Leaving out `actions` builds a new object at each call; the shallow comparison keeps that from
 * counting as a change while the fields are the same.
 */
export const useSpaceDataSelector = () => useSpaceStore(useShallow(({ actions, ...data }) => data))
export const useSpaceActionsSelector = () => useSpaceStore((store) => store.actions)
