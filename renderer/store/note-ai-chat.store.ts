import type { AiChat } from '@shared/ai/records'
import { create } from 'zustand'

interface NoteAiChatStore {
  /** The chat about the transcription that the note shows. */
  aiChat: AiChat | null
  actions: {
    setAiChat: (chat: AiChat | null) => void
    /** Of another chat nothing is shown here. */
    onUpdateChat: (chat: AiChat) => void
  }
}

/** The chat beside a transcript. The answers that are on their way to it are in `useAiStore`. */
export const useNoteAiChatStore = create<NoteAiChatStore>()((set) => ({
  aiChat: null,
  actions: {
    setAiChat: (aiChat) => set({ aiChat }),
    onUpdateChat: (chat) => set(({ aiChat }) => ({ aiChat: aiChat?.id === chat.id ? chat : aiChat })),
  },
}))
