/*
 * Runs searching and replacing on single texts, mostly for how blanks around the keyword are
 * treated, and checks the count together with the resulting text.
 */
import { expect, test } from 'vitest'
import { replaceMatches, searchInSegments } from './search-in-segments'

// Take "cats comma dogs": ", " is trimmed to "," because the keyword has blanks at its ends, the
// blank before the mark is dropped, and the one before "dogs" stays, giving "cats, dogs".
test.each([
  ['An apple can be an, well, “an” apple.', ' an ', ' a ', 3, 'a apple can be a, well, “a” apple.'],
  ['He can see an apple', ' an ', 'a', 1, 'He can see a apple'],
  ['no  no no', ' no ', ' yes ', 3, 'yes  yes yes'],
  ['An ant can', ' an', ' en', 2, 'en ent can'],
  ["it's C# and/or 5% of well-known 3.5", ' s ', '!', 0, "it's C# and/or 5% of well-known 3.5"],
  ["it's C# and/or 5% of well-known 3.5", ' 5 ', '!', 0, "it's C# and/or 5% of well-known 3.5"],
  ['cats comma dogs', ' comma ', ', ', 1, 'cats, dogs'],
  ['he is here', ' is ', '’s ', 1, 'he’s here'],
  ['Hello , world, again', ' ,', ',', 1, 'Hello, world, again'],
  ['um um I um think um.', ' um ', '', 4, 'I think.'],
  ['我用AI做，我不用', ' AI ', ' ML ', 1, '我用ML做，我不用'],
  ['東京は東京', '東京 ', '京都', 2, '京都は京都'],
  ['İyi, çok iyi, iyı', 'iyi', 'güzel', 2, 'güzel, çok güzel, iyı'],
])('in "%s", "%s" is replaced with "%s"', (text, keyword, replacement, count, expected) => {
  const { matches, totalMatchCount } = searchInSegments([{ text, start: 0, stop: 1 }], keyword)
  // A text without matches yields no edit, so the expectation below falls back to the text itself.
  const [edit] = replaceMatches(matches, keyword, false, replacement)
  expect([totalMatchCount, edit?.segment.text ?? text]).toEqual([count, expected])
})
