/*
 * Takes the address of each AI service picture, swaps its custom prefix for the public folder, and
 * fails with the list of those not on disk.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { CUSTOM_IMAGE_FILES, CUSTOM_RESOURCE_PROTOCOL } from './resources'

test('the picture of every AI service is there', () => {
  const pictures = Object.values(CUSTOM_IMAGE_FILES.aiService).filter((picture) => picture !== undefined)
  const missing = pictures.filter(
    (picture) => !existsSync(picture.replace(CUSTOM_RESOURCE_PROTOCOL, 'renderer/public')),
  )
  expect(missing).toEqual([])
})
