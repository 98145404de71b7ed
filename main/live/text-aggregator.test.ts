/*
 * Pins down which part of an engine's growing guesses is handed out as a preview or a commit, and
 * that a new utterance starts with nothing committed. Each test feeds one aggregator in order, as
 * its answers depend on what came before.
 */
import { expect, test } from 'vitest'
import { RealtimeTextAggregator } from './text-aggregator'

// Has to create the first aggregator of this module, since the ids 0-0 and 1-0 count sessions from
// its loading.
test('previews show only what is new, and commits are numbered', () => {
  const texts = new RealtimeTextAggregator()
  const previews = ['hello', 'hello world', 'hello world.', ' '].map((text) => texts.pushPreview(text)?.text)
  // The full stop alone makes no new preview, and a blank text gives none.
  expect(previews).toEqual(['hello', 'hello world', undefined, undefined])
  expect(texts.pushFinal('hello world.')).toEqual({ text: 'hello world.', isNew: true, commitId: '0-0' })
  texts.resetUtterance()
  expect(texts.pushPreview('world peace')).toEqual({ text: 'world peace', isNew: false })
  texts.pushPreview('world peace is')
  // The reset emptied the utterance but not the commit counter, so this is 0-1.
  expect(texts.pushFinal()).toEqual({ text: 'world peace is', isNew: true, commitId: '0-1' })
  expect(texts.pushFinal()).toBeUndefined()
  expect(new RealtimeTextAggregator().pushFinal('how are you')?.commitId).toBe('1-0')
})

// In the second column, null stands for the start of a new utterance.
test.each([
  ['a restated beginning', ['I think'], 'I think we should go', 'we should go'],
  ['a restated middle', ['good morning everyone'], 'so good morning everyone and welcome', 'and welcome'],
  ['a shared letter, which is no repetition', ['I am here'], 'everything is fine', 'everything is fine'],
  ['a whole repeated word', ['we are here'], 'here we go', 'we go'],
  ['the same again', ['yes'], 'yes', undefined],
  ['the same in a new utterance', ['Yes.', null], 'Yes, I think so.', 'Yes, I think so.'],
  ['the same character in a new utterance', ['我们去吃饭。', null], '饭后散步', '饭后散步'],
  ['loose blanks', [], '今天 天 气', '今天天气'],
  ['two scripts', ['今天天气', '今天天气很好'], 'hello', 'hello'],
])('after %s, only the new part is committed', (_case, before, text, committed) => {
  const texts = new RealtimeTextAggregator()
  for (const earlier of before) {
    if (earlier === null) texts.resetUtterance()
    else texts.pushFinal(earlier)
  }
  expect(texts.pushFinal(text)?.text).toBe(committed)
})
