/*
 * Builds a tiny whisper model by hand, writes it to disk and checks that the whole file passes
 * while shortened copies do not.
 */
import { open, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import { expect, test } from 'vitest'
import { isWholeWhisperModel } from './whole-model'

const integers = (...values: number[]) => Buffer.from(Int32Array.from(values).buffer)

test('a model is whole up to its last weight, in whichever type those are stored', async () => {
  const beginning = [Buffer.from('lmgg'), Buffer.alloc(44), integers(1, 2, 0, 0), integers(1, 3), Buffer.from('the')]
  const weights = [integers(2, 1, 1, 3, 5), Buffer.from('a'), Buffer.alloc(30)]
  // 64 weights of type 8 take 68 bytes, 34 for each block of 32; the 15 weights of type 1 above
  // take 30.
  const quantized = [integers(2, 2, 8, 32, 2), Buffer.from('bc'), Buffer.alloc(68)]
  const model = Buffer.concat([...beginning, ...weights, ...quantized])
  const path = join(CONFIG.dirs.appDir, 'model.bin')
  const isWhole = async (content: Buffer) => {
    await writeFile(path, content)
    const file = await open(path)
    return isWholeWhisperModel(file).finally(() => file.close())
  }
  expect(await isWhole(model)).toBe(true)
  // The cuts fall in the last weight's data, right after its header, inside that header and inside
  // the token count.
  for (const end of [-1, -70, -89, -150]) expect(await isWhole(model.subarray(0, end))).toBe(false)
})
