/*
 * Checks the Markdown component and its formula normaliser against real parsing and drawing.
 * `normalizeMath` is tested as a plain function from text to text. The component is rendered and
 * then awaited, since its renderer, grammars and formula stages load separately and each arrival
 * draws again. The large inputs check both ways out: a text shown whole as plain text, or drawn
 * with few elements.
 */
import { render, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Markdown } from './markdown'
import { normalizeMath } from './markdown-math'

vi.mock('./markdown-math', { spy: true })

// A line that is wholly `$$…$$` opens into a block and keeps its indent, while `$$a$$.` stays
// inline because of the full stop after it.
test.each([
  ['It costs $5 and $6, or $5-$10.', 'It costs $5 and $6, or $5-$10.'],
  ['So $x^2$ and \\(y\\).', 'So $$x^2$$ and $$y$$.'],
  ['Thus\n\\[a\n= b\\]\nholds', 'Thus\n$$\na\n= b\n$$\nholds'],
  ['  $$e = 1$$', '  $$\n  e = 1\n  $$'],
  ['$$a$$.\nIt rains.\n$$b$$', '$$a$$.\nIt rains.\n$$\nb\n$$'],
  ['| Revenue ($) | Cost ($) |', '| Revenue ($) | Cost ($) |'],
  ['Type `$a$` or\n```\n$b$ \\(c\\)\n```\n$d$', 'Type `$a$` or\n```\n$b$ \\(c\\)\n```\n$$d$$'],
])('formulas are found, and prices and code left alone: %j', (text, expected) => {
  expect(normalizeMath(text)).toBe(expected)
})

/**
 * The closing `**` stands between `。` and a letter, where standard Markdown does not end bold. The
 * fence says `TS` in capitals, so the language must be matched regardless of case.
 */
const ANSWER = `One
two <script>run()</script> [bad](javascript:run()) ![spy](https://example.org/spy.png)

| a | b |
|---|---|
| 1 | $x^2$ |
| x<br>y | **大事。**次に |

\`\`\`TS
const a = 1
\`\`\``

test('an answer is drawn with its table, code and formula, and nothing in it can run or fetch', async () => {
  const { container } = render(<Markdown hasSoftBreaks>{ANSWER}</Markdown>)
  await waitFor(() => expect(container.querySelector('.hljs-keyword')?.textContent).toBe('const'))
  await waitFor(() => expect(container.querySelector('td .katex')).toBeTruthy())
  expect(container.querySelector('p br')).toBeTruthy()
  expect(container.querySelector('td br')).toBeTruthy()
  expect(container.querySelector('strong')?.textContent).toBe('大事。')
  expect(container.querySelector('script, img')).toBeNull()
  expect(container.innerHTML).not.toContain('javascript:')
  expect(screen.getByText('spy').getAttribute('href')).toBe('https://example.org/spy.png')
})

test.each([
  ['quotes in quotes', '>'.repeat(5000)],
  ['slanted words in slanted words', '*a '.repeat(5000)],
  ['code in all lengths of quotes', Array.from({ length: 400 }, (_, length) => '`'.repeat(length)).join(' ')],
  ['tables of millions of cells', `${'|a'.repeat(3000)}\n${'|-'.repeat(3000)}\n${'|\n'.repeat(3000)}`],
  ['a text without an end', 'word '.repeat(30_000)],
  ['what the parser stumbles over', 'stumble'],
])('%s show as they were written', async (_what, text) => {
  // Only the word `stumble` throws, which sends that row through the error boundary instead of
  // `isDrawable`.
  vi.mocked(normalizeMath).mockImplementation((markdown) => {
    if (markdown === 'stumble') throw new RangeError('Maximum call stack size exceeded')
    return markdown
  })
  // While the renderer loads, the Suspense fallback shows the same plain text. The bold neighbour
  // proves that loading is over, so the second text is plain for good.
  const { container } = render(
    <>
      <Markdown>**drawn**</Markdown>
      <Markdown>{text}</Markdown>
    </>,
  )
  // By then the renderer is there.
  await waitFor(() => expect(container.querySelector('strong')).toBeTruthy())
  expect(container.lastElementChild?.textContent).toBe(text)
})

// The code row ends in a formula so that the wait below has something to find.
test.each([
  ['formulas', '$$x$$ '.repeat(5000)],
  ['letters in a formula', `$$${'x'.repeat(50_000)}$$`],
  ['words of code', `\`\`\`ts\n${'let a '.repeat(5000)}\n\`\`\`\n$$x$$`],
])('thousands of %s are shown and hold nobody up', async (_what, text) => {
  const { container } = render(<Markdown>{text}</Markdown>)
  await waitFor(() => expect(container.querySelector('code.math-inline, .katex')).toBeTruthy())
  expect(container.querySelectorAll('.katex *, pre span').length).toBeLessThan(50)
})
