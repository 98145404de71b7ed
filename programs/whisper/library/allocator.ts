import koffi from 'koffi'

const M_MMAP_THRESHOLD = -3

/**
 * Every decode allocates and frees some large arrays. Left alone, glibc moves them to its heap, where their differing
 * sizes leave holes: 35 MB more after twenty minutes of audio.
 */
export function returnLargeBlocksToSystem(): void {
  if (process.platform !== 'linux') return
  try {
    koffi.load('libc.so.6').func('int mallopt(int, int)')(M_MMAP_THRESHOLD, 2 ** 20)
  } catch {
    // Other C libraries have neither the function nor the habit.
  }
}
