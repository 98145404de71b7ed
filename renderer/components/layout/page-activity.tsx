import { createContext, type DependencyList, type EffectCallback, type ReactNode, use, useEffect } from 'react'

const PageActivity = createContext(true)

/** The main window keeps visited pages alive while hidden; this tells a page whether it is the one shown. */
export function PageActivityProvider({ active, children }: { active: boolean; children: ReactNode }) {
  return <PageActivity value={active}>{children}</PageActivity>
}

export function usePageActive(): boolean {
  return use(PageActivity)
}

/** An effect that runs only while the page is shown and is undone when it goes to the background. */
export function usePageActiveEffect(effect: EffectCallback, dependencies: DependencyList): void {
  const isActive = usePageActive()
  useEffect(() => (isActive ? effect() : undefined), [isActive, ...dependencies])
}
