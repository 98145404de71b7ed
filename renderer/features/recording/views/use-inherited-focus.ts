import { useEffect, useRef } from 'react'

/** Gives a button the focus that went when another one made room for it. */
export function useInheritedFocus() {
  const button = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (document.activeElement === document.body) button.current?.focus()
  }, [])
  return button
}
