import { useStreamStore } from '@renderer/store/stream.store'
import { lazy, Suspense } from 'react'

const ParamsDialog = lazy(async () => ({ default: (await import('./params-dialog')).ParamsDialog }))

/** The dialog for transcribing one file; `useStreamStore` opens it. Its form is loaded when it is first needed. */
export function TranscribeParamsModal() {
  const opening = useStreamStore((store) => store.opening)
  return <Suspense>{opening > 0 && <ParamsDialog key={opening} />}</Suspense>
}
