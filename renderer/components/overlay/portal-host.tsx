import { type ReactNode, useState } from 'react'

interface PortalHostProps {
  isPortal: boolean
  /** Gets the `container` for a widget's portal; none stands for the top of the page. */
  children: (container?: HTMLElement | null) => ReactNode
}

/** The widgets always draw popups through a portal; for a popup "in place", that portal ends right here. */
export function PortalHost({ isPortal, children }: PortalHostProps) {
  const [host, setHost] = useState<HTMLElement | null>(null)
  if (isPortal) return children()
  return (
    <span ref={setHost} className="contents [&>div]:contents">
      {children(host)}
    </span>
  )
}
