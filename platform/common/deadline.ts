/**
 * Settles as the work does, or rejects with the complaint after ms milliseconds; the work itself
 * runs on.
 */
export async function withDeadline<Result>(work: Promise<Result>, ms: number, complaint: string): Promise<Result> {
  let timer: NodeJS.Timeout | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(complaint)), ms)
  })
  return Promise.race([work, late]).finally(() => clearTimeout(timer))
}
