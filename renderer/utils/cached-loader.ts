export interface CachedLoader<Module> {
  (): Promise<Module>
  getCached(): Module | undefined
}

/** Concurrent calls share one load. A failed load is forgotten, so that the next call tries again. */
export function createCachedLoader<Module>(load: () => Promise<Module>): CachedLoader<Module> {
  let loaded: Module | undefined
  let loading: Promise<Module> | undefined
  const loader = () => {
    loading ??= load().then(
      (module) => {
        loaded = module
        return module
      },
      (error) => {
        loading = undefined
        throw error
      },
    )
    return loading
  }
  return Object.assign(loader, { getCached: () => loaded })
}
