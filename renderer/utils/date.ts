import dayjs, { type ConfigType } from 'dayjs'
import relativeTime from 'dayjs/plugin/relativeTime'
import utc from 'dayjs/plugin/utc'

dayjs.extend(utc)
dayjs.extend(relativeTime)

const DATE_AND_TIME = 'YYYY-MM-DD HH:mm:ss'

/** Stored times are UTC, also when their text names no zone; they are shown in the computer's zone. */
const toLocal = (date: ConfigType) => dayjs.utc(date).local()

const twoDigits = (value: number) => String(Math.floor(value)).padStart(2, '0')
const clock = (seconds: number) => [seconds / 3600, (seconds % 3600) / 60, seconds % 60].map(twoDigits).join(':')

export const formatSecond = (seconds?: number | null, fallback = '--'): string => (seconds ? clock(seconds) : fallback)

/** Segment times are hundredths of a second; -1 stands for "unknown". */
export function formatSegmentSecond(hundredths?: number | null, fallback = '00:00:00.0'): string {
  if (!hundredths || hundredths === -1) return fallback
  return `${clock(hundredths / 100)}.${Math.floor(hundredths / 10) % 10}`
}

/** Leaves the hours out during the first one. */
export const getDurationByMillis = (millis: number): string => clock(millis / 1000).replace(/^00:/, '')

/** For lists: "0:59", "1:01:01". Parts of a second are cut off, and an unknown length reads "0:00". */
export const shortClock = (seconds: number): string => clock(seconds || 0).replace(/^(00:)?0?/, '')

export const formatDate = (date?: ConfigType, format = DATE_AND_TIME): string => toLocal(date).format(format)

export const formatDataBaseDate = (date?: ConfigType): string => (date ? formatDate(date) : '--')

export const formatDateToDay = (date?: ConfigType): string => formatDate(date, 'YYYY-MM-DD')

export function fromNow(date: ConfigType): string {
  const moment = toLocal(date)
  // The words for the last few seconds are a whole phrase, which "ago" or "in" would spoil.
  const isJustNow = Math.round(Math.abs(moment.diff(dayjs(), 'second', true))) < 45
  return moment.fromNow(isJustNow)
}

export function formatMessageTime(date: ConfigType): string {
  return dayjs().diff(toLocal(date), 'hour') < 24 ? fromNow(date) : formatDate(date, 'YYYY-MM-DD HH:mm')
}

/** Sorts in place by the field's text, which puts ISO times newest first. @public */
export function sortByDateDesc<Item>(list: Item[], key: keyof Item): Item[] {
  return list.sort((a, b) => String(b[key]).localeCompare(String(a[key])))
}

/** Stored times are ISO text in UTC, which sorts as the times do and needs no parsing. */
export const newestFirst = (a: string, b: string) => (a === b ? 0 : a < b ? 1 : -1)
