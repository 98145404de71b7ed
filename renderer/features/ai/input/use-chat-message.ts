import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { useUserStore } from '@renderer/store/user.store'
import { showFailure } from '@renderer/utils/show-failure'
import type { AiChat } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { type KeyboardEvent, useRef, useState } from 'react'
import { useSseChat } from '../answer/use-sse-chat'

/** What is being written in each chat, by its id, so that looking at another chat loses nothing. */
const drafts = new Map<number, string>()

export function useChatMessage(chat: AiChat | null, canSend: boolean) {
  const confirm = useConfirm()
  const operations = useSseChat(chat)
  const input = useRef<HTMLTextAreaElement>(null)
  const [message, showMessage] = useState(() => (chat && drafts.get(chat.id)) ?? '')

  function setMessage(text: string): void {
    if (chat) drafts.set(chat.id, text)
    showMessage(text)
  }

  async function send(): Promise<void> {
    if (!operations || !canSend) return
    if (CONFIG.hasAccount && !useUserStore.getState().isLogin) {
      if (await confirm(I18nKey.confirm.login)) await ipcAction.user.login()
      return
    }
    if (!message.trim()) return
    setMessage('')
    input.current?.focus()
    try {
      await operations.sendChat(message)
    } catch (error) {
      // The question was not stored, so it goes back to where it was written.
      if (!input.current?.value) setMessage(message)
      showFailure(error)
    }
  }

  function onSelectPrompt(text: string): void {
    setMessage(text)
    // The closing list gives the focus back to its button first.
    requestAnimationFrame(() => input.current?.focus())
  }

  function handleKeyPress(event: KeyboardEvent): void {
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
    event.preventDefault()
    void send().catch(showFailure)
  }

  return { input, message, setMessage, send, stop: operations?.stop, onSelectPrompt, handleKeyPress, operations }
}
