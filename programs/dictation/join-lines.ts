import { SAMPLE_RATE, samplesIn } from '../common/samples'

/** What a decode hears costs memory, and more than this helps it no further. */
const LONGEST_PIECE = 300 * SAMPLE_RATE
/** Keeps the last word of a line apart from the first of the next. */
const BREATH = samplesIn(300)

/** Joins lines to long pieces, so that each line helps to understand the others. */
export function joinLines(lines: readonly Float32Array[]): Float32Array[] {
  const pieces: Float32Array[][] = []
  let room = 0
  for (const line of lines) {
    const length = line.length + BREATH
    if (length > room) {
      pieces.push([])
      room = LONGEST_PIECE
    }
    pieces.at(-1)?.push(line)
    room -= length
  }
  return pieces.map((piece) => {
    const joined = new Float32Array(piece.reduce((sum, line) => sum + line.length + BREATH, -BREATH))
    let position = 0
    for (const line of piece) {
      joined.set(line, position)
      position += line.length + BREATH
    }
    return joined
  })
}
