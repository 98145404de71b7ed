import { ipcDB } from '@renderer/ipc/db'
import { observeOperation } from '@renderer/services/log'
import { generateAiChatByRunHistory, selectedServiceId } from '@renderer/store/ai/new-chats'
import type { AiChat } from '@shared/ai/records'
import type { RunHistory } from '@shared/types/records'

/** A chat that begins with the transcript as it is now. An older one stays in the database. */
export async function addNoteChat(run: RunHistory): Promise<AiChat> {
  const { spaceId } = await ipcDB.media.getOne(run.mediaId)
  return ipcDB.aiChat.addOne(generateAiChatByRunHistory(run, selectedServiceId()), spaceId)
}

/** By run id. Two looks at once must not begin two chats. */
const lookups = new Map<number, Promise<AiChat>>()

function lookUp(run: RunHistory): Promise<AiChat> {
  const { id: runHistoryId, mediaId, isFinished } = run
  return observeOperation({
    event: 'ai_chat.load',
    context: { mediaId, runHistoryId, isFinished },
    handler: async () => (await ipcDB.aiChat.getOneByMediaId(mediaId, runHistoryId)) ?? addNoteChat(run),
  })
}

/** The chat about a finished transcription: the newest one, or a new one. */
export function findNoteChat(run: RunHistory): Promise<AiChat> {
  const lookup = lookups.get(run.id) ?? lookUp(run).finally(() => lookups.delete(run.id))
  lookups.set(run.id, lookup)
  return lookup
}
