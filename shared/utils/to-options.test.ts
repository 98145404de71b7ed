/*
 * Checks the first option of an enum, with the member's name as label and then as value.
 */
import { WhisperLanguage } from '@shared/types/enums'
import { expect, test } from 'vitest'
import { toOptions } from './to-options'

test('the options of an enum, either way round', () => {
  expect(toOptions(WhisperLanguage)[0]).toEqual({ label: 'Auto', value: 'auto' })
  expect(toOptions(WhisperLanguage, false)[0]).toEqual({ label: 'auto', value: 'Auto' })
})
