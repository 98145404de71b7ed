import { type ReactNode, Suspense, useState } from 'react'

/** Fetches a dialog's code at its first opening. From then on it stays mounted, so that it can fade out. */
export function OnceOpened({ opened, children }: { opened: boolean; children: ReactNode }) {
  const [wasOpened, setWasOpened] = useState(opened)
  if (opened && !wasOpened) setWasOpened(true)
  return wasOpened && <Suspense>{children}</Suspense>
}
