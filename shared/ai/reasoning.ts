import type { AiChatMessage, AiMessage } from './records'

export interface AnswerPart {
  type: 'text' | 'reasoning'
  content: string
  /** Only on a part that runs to the end: whether its closing tag is still to come. */
  reasoning_running?: boolean
}

const TAGS = ['think', 'reason', 'reasoning', 'thought']

/** Splits an answer where a model marks its reasoning. Any of the tags closes what another one opened. */
export function parseReasoning(answer: string, tags: string | string[] = TAGS): AnswerPart[] {
  const names = [tags].flat().join('|')
  const [opening, closing] = [`<(?:${names})>`, `</(?:${names})>`].map((tag) => new RegExp(tag, 'i'))
  const parts: AnswerPart[] = []
  let isReasoning = false
  for (let rest = answer; rest; ) {
    const type = isReasoning ? 'reasoning' : 'text'
    const tag = (isReasoning ? closing : opening)?.exec(rest)
    if (!tag) return [...parts, { type, content: rest.trim(), reasoning_running: isReasoning }]
    const content = rest.slice(0, tag.index).trim()
    if (content) parts.push({ type, content })
    rest = rest.slice(tag.index + tag[0].length)
    isReasoning = !isReasoning
  }
  return parts
}

/** The first reasoning of an answer, and all of its text. */
export function parseAiResponse(answer: string): { reasoning?: AnswerPart; text?: AnswerPart } {
  const parts = parseReasoning(answer)
  const texts = parts.filter(({ type }) => type === 'text')
  const content = texts.flatMap((part) => part.content || []).join('\n\n')
  return {
    reasoning: parts.find((part) => part.type === 'reasoning' && part.content),
    text: texts.length > 0 ? { type: 'text', content } : undefined,
  }
}

/** What counts as the answer, without the way to it. */
export const answerText = (answer: string) => parseAiResponse(answer).text?.content ?? ''

/** Whether a message says something. A failed answer may hold nothing but the reason. */
export const hasWords = ({ isFailed, failure }: Pick<AiChatMessage, 'isFailed' | 'failure'>) =>
  !isFailed || failure !== null

/**
 * What a service gets of a chat: answers without their reasoning, and neither messages without text nor what only tells
 * why an answer failed.
 */
export function conversationOf(messages: AiChatMessage[]): AiMessage[] {
  return messages
    .filter(hasWords)
    .map(({ role, content }) => ({ role, content: role === 'assistant' ? answerText(content) : content }))
    .filter(({ content }) => content.trim())
}
