import type { Registry } from './group'

export type { PageCalls } from './group'

// Everything that a page may call. A method that is not named here cannot be reached.

export const IPC = {} satisfies Registry

export const dbHandler = {} satisfies Registry

export const syncHandler = {} satisfies Registry

export type Actions = typeof IPC
export type DatabaseActions = typeof dbHandler
export type SyncActions = typeof syncHandler
