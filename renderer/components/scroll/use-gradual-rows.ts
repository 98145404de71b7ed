import { startTransition, useEffect, useState } from 'react'

const ROWS_A_STEP = 8

/** Draws a list of a few hundred rows in small steps, so that the window keeps answering. Longer ones are virtualised. */
export function useGradualRows<Row>(rows: readonly Row[]): readonly Row[] {
  const [count, setCount] = useState(ROWS_A_STEP)
  useEffect(() => {
    if (count >= rows.length) return
    const frame = requestAnimationFrame(() => startTransition(() => setCount(count + ROWS_A_STEP)))
    return () => cancelAnimationFrame(frame)
  }, [count, rows.length])
  return rows.slice(0, count)
}
