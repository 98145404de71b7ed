/*
 * Creates a chat with the selected service in the database and has the store reload its list
 * around the new id, all as one logged operation.
 */
import { ipcDB } from '@renderer/ipc/db'
import { observeOperation } from '@renderer/services/log'
import { generateNormalAiChat, selectedServiceId } from '@renderer/store/ai/new-chats'
import { useAiStore } from '@renderer/store/ai.store'
import { useSpaceStore } from '@renderer/store/space.store'

/** Adds an empty chat to the current space and opens it. Before there is a space, nothing happens. */
export function addDefaultChat(): Promise<void> {
  const { currentSpaceId: spaceId } = useSpaceStore.getState()
  return observeOperation({
    event: 'ai_chat.default.create',
    context: { spaceId: spaceId || null },
    handler: async (operation) => {
      // Resolves instead of throwing, so callers show no error. A space id of 0 counts as none.
      if (!spaceId) return operation.end({ status: 'cancel', message: 'Default chat skipped; space not ready' })
      const { id } = await ipcDB.aiChat.addOne(generateNormalAiChat(selectedServiceId()), spaceId)
      // Must follow addOne, which supplies the id.
      await useAiStore.getState().actions.loadList(id)
      operation.end({ status: 'success', message: 'Default chat created', context: { chatId: id } })
    },
  })
}
