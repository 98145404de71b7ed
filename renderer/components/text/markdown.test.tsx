import { render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { Markdown } from './markdown'
import { normalizeMath } from './markdown-math'

test.each([
  ['It costs $5 and $6, or $5-$10.', 'It costs $5 and $6, or $5-$10.'],
  ['So $x^2$ and \\(y\\).', 'So $$x^2$$ and $$y$$.'],
  ['Thus\n\\[a\n= b\\]\nholds', 'Thus\n$$\na\n= b\n$$\nholds'],
  ['  $$e = 1$$', '  $$\n  e = 1\n  $$'],
  ['Type `$a$` or\n```\n$b$ \\(c\\)\n```\n$d$', 'Type `$a$` or\n```\n$b$ \\(c\\)\n```\n$$d$$'],
])('formulas are found, and prices and code left alone: %j', (text, expected) => {
  expect(normalizeMath(text)).toBe(expected)
})

const ANSWER = `One
two <script>run()</script> [bad](javascript:run()) ![spy](https://example.org/spy.png)

| a | b |
|---|---|
| 1 | $x^2$ |

\`\`\`TS
const a = 1
\`\`\``

test('an answer is drawn with its table, code and formula, and nothing in it can run or fetch', async () => {
  const { container } = render(<Markdown hasSoftBreaks>{ANSWER}</Markdown>)
  await waitFor(() => expect(container.querySelector('.hljs-keyword')?.textContent).toBe('const'))
  await waitFor(() => expect(container.querySelector('td .katex')).toBeTruthy())
  expect(container.querySelector('br')).toBeTruthy()
  expect(container.querySelector('script, img')).toBeNull()
  expect(container.innerHTML).not.toContain('javascript:')
  expect(screen.getByText('spy').getAttribute('href')).toBe('https://example.org/spy.png')
})
