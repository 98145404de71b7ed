import { useEffect, useRef } from 'react'

/** Answers a function that starts to watch, which answers whether the dialog is still in that opening. */
export function useOpening(opened: boolean): () => () => boolean {
  const openings = useRef(0)
  useEffect(() => {
    if (!opened) return
    return () => void openings.current++
  }, [opened])
  return () => {
    const mine = openings.current
    return () => openings.current === mine
  }
}
