import { createDisplayFrameRateTimeoutError, DETECT_FRAME_RATE_TIMEOUT_MS } from '@renderer/config/recording'

const MEASURED_FRAMES = 30

function collectFrames(onDone: (times: number[]) => void): () => void {
  const times: number[] = []
  let frame = requestAnimationFrame(function note(time) {
    times.push(time)
    if (times.length > MEASURED_FRAMES) onDone(times)
    else frame = requestAnimationFrame(note)
  })
  return () => cancelAnimationFrame(frame)
}

/**
 * Measures how often the display of this window is drawn anew. A capture would not tell: it only repeats the rate that
 * it was asked for. Fails when the window stays hidden.
 */
export async function detectDisplayFrameRate(): Promise<number> {
  const times = await new Promise<number[]>((resolve, reject) => {
    const stop = collectFrames((collected) => {
      clearTimeout(timer)
      resolve(collected)
    })
    const timer = setTimeout(() => {
      stop()
      reject(createDisplayFrameRateTimeoutError())
    }, DETECT_FRAME_RATE_TIMEOUT_MS)
  })
  // The median: a busy moment, in which frames are left out, says nothing about the display.
  const intervals = times.slice(1).map((time, index) => time - (times[index] ?? 0))
  return 1000 / (intervals.sort((a, b) => a - b)[MEASURED_FRAMES / 2] ?? Number.NaN)
}
