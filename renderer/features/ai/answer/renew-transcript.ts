import { ipcDB } from '@renderer/ipc/db'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { generateAiChatByRunHistory } from '@renderer/store/ai/new-chats'
import { hasWords } from '@shared/ai/reasoning'
import type { AiChat, AiMessage } from '@shared/ai/records'

const textOf = (messages: AiMessage[]) => messages.map(({ content }) => content).join('\n\n')

/**
 * A chat about a note holds the transcript from the moment when the note was first shown. Until the first answer, what
 * the user has corrected since then goes into it.
 */
export async function renewTranscript({ id, runHistoryId }: AiChat): Promise<void> {
  if (runHistoryId === null) return
  const { aiServiceId, messages } = await ipcDB.aiChat.getOne(id)
  if (messages.some((message) => message.role === 'assistant' && hasWords(message))) return
  await flushPendingSaves()
  const fresh = textOf(generateAiChatByRunHistory(await ipcDB.runHistory.getOne(runHistoryId), aiServiceId).messages)
  if (fresh !== textOf(messages.filter(({ hidden }) => hidden))) await ipcDB.aiChat.replaceHidden(id, fresh)
}
