export const roundToHundredths = (value: number): number => Math.round(value * 100) / 100

/** A load in percent. */
export const roundMetric = (value: number): number => roundToHundredths(Math.min(100, Math.max(0, value)))

export function getMemoryUsagePercent({ total, available }: { total: number; available: number }): number {
  return total > 0 ? roundMetric(((total - available) / total) * 100) : 0
}

export function calculateAverage(values: number[]): number {
  if (values.length === 0) return 0
  return roundToHundredths(values.reduce((sum, value) => sum + value, 0) / values.length)
}

/** The share of samples in which the processor was at least this busy. */
export function calculateHighCpuUsageRatio(samples: { cpuUsage: number }[], threshold: number): number {
  if (samples.length === 0) return 0
  return roundToHundredths(samples.filter(({ cpuUsage }) => cpuUsage >= threshold).length / samples.length)
}
