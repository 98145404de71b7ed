/*
 * Covers looking up and filling texts, and the eviction of measured ones. Both run without a
 * canvas because preparing is mocked.
 */
import '@renderer/testing/texts'
import i18next from 'i18next'
import { expect, test, vi } from 'vitest'
import { PretextCache } from './text-measure'
import { i18nT } from './use-i18n'

// Preparing needs a canvas; the journey through the kit measures with a real one.
vi.mock('@chenglou/pretext', () => ({ prepare: () => ({}), layout: vi.fn() }))

i18next.addResource('en', 'translation', 'sample', '{{count}} of {total}, {{left}}')

// A value is never filled again: `{count}.mp3` survives although `count` is given, and `{{left}}`
// stays when no value came. `common` names a group of texts, not one, so the key comes back.
test.each([
  ['sample', { count: '$&', total: 3 }, '$& of 3, {{left}}'],
  ['sample', { count: '{count}.mp3', total: '{{left}}', left: 1 }, '{count}.mp3 of {{left}}, 1'],
  ['common', undefined, 'common'],
  ['translation:common.save', undefined, 'translation:common.save'],
  ['$t(common.save).mp3', undefined, '$t(common.save).mp3'],
  ['', undefined, ''],
])('%s with %o reads %s', (key, options, text) => {
  expect(i18nT(key, options)).toBe(text)
})

test('a full cache drops the 200 texts that were used longest ago', () => {
  const now = vi.spyOn(Date, 'now').mockReturnValue(1)
  const cache = new PretextCache()
  const get = (text: number) => cache.get(String(text), '14px serif')
  const prepared = [...Array(2000).keys()].map(get)
  now.mockReturnValue(2)
  get(0)
  get(2000)
  expect(cache.size).toBe(1801)
  // Texts 1 to 200 went, since equal times keep their order of insertion and 0 had been touched
  // later. That leaves 1800, and 2000 makes 1801.
  expect([0, 200, 201].map((text) => get(text) === prepared[text])).toEqual([true, false, true])
})
