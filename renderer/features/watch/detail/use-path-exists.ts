import { ipcAction } from '@renderer/ipc/action'
import { useEffect, useState } from 'react'

/** Looks once for each path, and again whenever `occasion` changes. Nothing is known while no path is given. */
export function usePathExists(path: string | undefined, occasion: unknown): boolean | undefined {
  const [found, setFound] = useState<{ path: string; exists: boolean }>()
  useEffect(() => {
    if (!path) return setFound(undefined)
    let isCurrent = true
    const answer = (exists: boolean) => isCurrent && setFound({ path, exists })
    ipcAction.file.exists(path).then(answer, () => answer(false))
    return () => {
      isCurrent = false
    }
  }, [path, occasion])
  return found?.path === path ? found?.exists : undefined
}
