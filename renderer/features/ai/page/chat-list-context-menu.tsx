/*
 * Wraps a chat's row in a context menu that can retitle, rename or delete it. useChatCommands
 * holds the commands, which let their errors through; the click handlers in Items catch them and
 * hand them to showFailure. A success notice is therefore sent last, when each earlier step has
 * succeeded. Declining a question ends a command silently.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { usePrompt } from '@renderer/components/dialog/prompt-dialog-provider'
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from '@renderer/components/overlay/context-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcDB } from '@renderer/ipc/db'
import { canBeTitled, useAiStore } from '@renderer/store/ai.store'
import { sendSuccess } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import type { ListedAiChat } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { Pencil, Sparkles, Trash2 } from 'lucide-react'
import { type ReactElement, useEffect, useState } from 'react'
import { streamController } from '../answer/stream-controller'

const HUD = { variant: 'hud' } as const

function useChatCommands(chat: ListedAiChat) {
  const confirm = useConfirm()
  const prompt = usePrompt()
  const { updateChatTitle, regenerateTitle, removeChat, loadList } = useAiStore((store) => store.actions)
  return {
    async rename(): Promise<void> {
      const { title, placeholder } = I18nKey.aiChat.rename
      const name = await prompt({ title, defaultValue: chat.title, inputProps: { placeholder } })
      // An empty name ends here just like a cancelled prompt, so a title cannot be blanked this
      // way.
      if (!name) return
      await updateChatTitle(chat.id, name)
      await loadList()
      sendSuccess(I18nKey.success.modifySuccess, HUD)
    },

    async retitle(): Promise<void> {
      // regenerateTitle also reports failure by a falsy result. Throwing turns that into the same
      // path as a rejected call, with a text key as the message.
      if (!(await regenerateTitle(chat.id))) throw new Error(I18nKey.aiChat.titleFailed)
      sendSuccess(I18nKey.success.operationSuccess, HUD)
    },

    async remove(): Promise<void> {
      if (!(await confirm({ ...I18nKey.confirm.removeCommon, actionButtonVariant: 'destructive' }))) return
      // The running answer is stopped, and waited for, before its chat goes, so that it does not
      // stream on into a removed record. Should the stop fail, the chat is kept and the error
      // shown.
      await streamController.abortStream(chat.id)
      await removeChat(chat)
      await loadList()
      sendSuccess(I18nKey.success.deleteSuccess, HUD)
    },
  }
}

function Items({ chat }: { chat: ListedAiChat }) {
  const t = useI18n()
  const { rename, retitle, remove } = useChatCommands(chat)
  // Starts as false, so the item stays disabled until the chat has been read, and also when that
  // read fails.
  const [canRetitle, setCanRetitle] = useState(false)
  useEffect(() => {
    // canBeTitled needs the whole chat, while the row has just its list entry; hence the extra
    // read from the database.
    ipcDB.aiChat.getOne(chat.id).then((whole) => setCanRetitle(canBeTitled(whole)), showFailure)
  }, [chat.id])
  const { common, aiChat } = I18nKey
  return (
    <>
      <ContextMenuItem disabled={!canRetitle} onClick={() => retitle().catch(showFailure)}>
        <Sparkles size={14} />
        {t(aiChat.regenerateTitle)}
      </ContextMenuItem>
      <ContextMenuItem onClick={() => rename().catch(showFailure)}>
        <Pencil size={14} />
        {t(common.rename)}
      </ContextMenuItem>
      <ContextMenuItem className="text-destructive" onClick={() => remove().catch(showFailure)}>
        <Trash2 size={14} />
        {t(common.delete)}
      </ContextMenuItem>
    </>
  )
}

/**
 * The row itself becomes the trigger through render, which is why children must be one element and
 * not text or a list.
 */
export function ChatListContextMenu({ chat, children }: { chat: ListedAiChat; children: ReactElement }) {
  return (
    <ContextMenu>
      <ContextMenuTrigger render={children} />
      <ContextMenuContent aria-label={chat.title}>
        <Items chat={chat} />
      </ContextMenuContent>
    </ContextMenu>
  )
}
