import { useWatchStore } from '@renderer/store/watch.store'
import { lazy, Suspense, useState } from 'react'

const ConfigDialog = lazy(async () => ({ default: (await import('./config-dialog')).ConfigDialog }))

/** The dialog for a new or an existing folder; the watch store opens it. Each opening starts afresh. */
export function WatchConfigModal() {
  const isOpen = useWatchStore((store) => store.isConfigModalOpen)
  const [last, setLast] = useState({ isOpen: false, opening: 0 })
  if (isOpen !== last.isOpen) setLast({ isOpen, opening: last.opening + Number(isOpen) })
  return <Suspense>{last.opening > 0 && <ConfigDialog key={last.opening} opened={isOpen} />}</Suspense>
}
