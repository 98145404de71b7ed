import { decimal } from './decimal'

const DECIMAL_UNITS = ['kB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB']
const BINARY_UNITS = ['KiB', 'MiB', 'GiB', 'TiB', 'PiB', 'EiB', 'ZiB', 'YiB']

/** Steps of 1024, or of 1000 with `si`; `dp` is the number of decimals. */
export function humanFileSize(bytes: number, si = false, dp = 1): string {
  const [step, units] = si ? [1000, DECIMAL_UNITS] : [1024, BINARY_UNITS]
  if (Math.abs(bytes) < step) return `${bytes} B`
  const amountIn = (unit: number) => bytes / step ** (unit + 1)
  let unit = 0
  // Judged as it would be printed, so that nothing reads "1024.0 KiB".
  while (unit < units.length - 1 && Math.abs(Number(amountIn(unit).toFixed(dp))) >= step) unit += 1
  return `${decimal(amountIn(unit), dp)} ${units[unit]}`
}

export function mbToGB(megabytes?: number | null): number | '-' {
  return megabytes ? Number((megabytes / 1024).toFixed(1)) : '-'
}
