import type { AiServiceAbstract } from '@renderer/services/ai/provider'
import { answerText, conversationOf } from '@shared/ai/reasoning'
import type { AiChat } from '@shared/ai/records'
import { cutToFit } from '@shared/utils/file-stem'

const REQUEST =
  'Based on the above conversation, generate a title. The title should be in the same language as the conversation, maximum 20 characters. Return only the title, no explanation or punctuation.'

const LONGEST_TITLE = 30

/** One line without the quotation marks that models like to put around it. */
function cleanTitle(answer: string): string {
  const title = answerText(answer).replace(/^["']/, '').replace(/["']$/, '').replaceAll('\n', ' ').trim()
  const cut = cutToFit(title, LONGEST_TITLE, Number.POSITIVE_INFINITY)
  return cut === title ? title : `${cut.trim()}...`
}

/** Empty when the service has no idea. */
export async function askForTitle(provider: AiServiceAbstract, { messages }: AiChat): Promise<string> {
  return cleanTitle(await provider.simpleChat([...conversationOf(messages), { role: 'user', content: REQUEST }]))
}
