export interface StoreStateRequest {
  /** Ties the copies of one store together across windows. */
  storeName: string
  timestamp: number
}

export interface StoreSyncMessage extends StoreStateRequest {
  /** In a broadcast the fields that changed; in a response every synchronised field. */
  stateChanges: Record<string, unknown>
}
