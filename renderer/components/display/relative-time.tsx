import { fromNow } from '@renderer/utils/date'
import { useSyncExternalStore } from 'react'

const MINUTE_MS = 60_000

const readers = new Set<() => void>()
let clock: ReturnType<typeof setInterval> | undefined

/** One clock for all the times on the screen. It stands still while there are none. */
function onNextMinute(reader: () => void): () => void {
  readers.add(reader)
  clock ??= setInterval(() => {
    for (const read of readers) read()
  }, MINUTE_MS)
  return () => {
    readers.delete(reader)
    if (readers.size > 0) return
    clearInterval(clock)
    clock = undefined
  }
}

interface RelativeTimeProps {
  /** ISO text. */
  date: string
  format?: (date: string) => string
}

/** "5 minutes ago", which stays true while it is on the screen. It is drawn again only when its words change. */
export function RelativeTime({ date, format = fromNow }: RelativeTimeProps) {
  const text = useSyncExternalStore(onNextMinute, () => format(date))
  return <time dateTime={date}>{text}</time>
}
