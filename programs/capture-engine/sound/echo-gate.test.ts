import { expect, test } from 'vitest'
import { EchoGate } from './echo-gate'

const blockOf = (loudness: number) =>
  Int32Array.from({ length: 1764 }, (_, index) => (index % 2 ? loudness : -loudness))

test('what loudspeakers play is not heard again through the microphone, and a voice is', () => {
  const gate = new EchoGate()
  /** How loud the end of each block is when so much is played and heard, 20 ms at a time. */
  const mix = (...blocks: [played: number, heard: number][]) =>
    blocks.map(([played, heard]) => {
      const block = blockOf(played)
      gate.add(blockOf(heard), block)
      return Math.abs(block.at(-1)!)
    })
  // An echo that comes 60 ms late at -10 dB.
  expect(mix([8000, 0], [8000, 0], [8000, 0], [8000, 2530]).at(-1)).toBeLessThan(8200)
  expect(Math.max(...mix([0, 2530], [0, 2530], [0, 2530]))).toBeLessThan(200)
  expect(mix([8000, 6000], [8000, 6000]).at(-1)).toBeGreaterThan(13_900)
  const silence = Array.from({ length: 50 }, (): [number, number] => [0, 0])
  mix(...silence)
  expect(mix([0, 900], [0, 900]).at(-1)).toBeGreaterThan(890)
})
