/**
 * Builds the starting values of chat messages through one shared function. A message that is not
 * finished counts as failed from the start, and its failure text is null unless the caller of
 * `byFinished` gives one.
 */
export type AiChatRole = 'assistant' | 'user'

function newMessage(
  role: AiChatRole,
  aiChatId: number,
  content: string,
  isFinished: boolean,
  failure: string | null = null,
) {
  return { aiChatId, role, content, isFinished, isFailed: !isFinished, failure, deleted: false, hidden: false }
}

/** New chat messages, without id and times. */
export const aiChatMessageTemplate = {
  byUser: (aiChatId: number, content: string) => newMessage('user', aiChatId, content, true),
  byAssistant: (aiChatId: number, content = '') => newMessage('assistant', aiChatId, content, true),
  byFinished: (aiChatId: number, content: string, isFinished: boolean, failure?: string) =>
    newMessage('assistant', aiChatId, content, isFinished, failure),
}
