/*
 * Wraps groups of account calls in proxies that share one path: look up the method, refuse when
 * offline, call it, record the outcome, and pass the answer or the error on. The wrapped methods
 * forward to the main process, and the chat check also shows a notice for certain answers. An
 * error that mentions Unauthorized starts a refresh of the account, yet still reaches the caller.
 */
import { ipcAction } from '@renderer/ipc/action'
import { refreshAccount } from '@renderer/store/user.store'
import { sendError, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { serializeErrorForLog, tryGetErrorMessage } from '@shared/log/errors'
import type { NewFeedbackMessage, NewFeedbackThread } from '@shared/types/feedback'
import { observeOperation } from './log'

/**
 * With never[] as parameters, methods of any signature fit this type. The price is the cast where
 * the method is called.
 */
type Method = (...args: never[]) => Promise<unknown>

/** Refuses calls while the machine is offline, and logs each one. */
export function createApiGroupProxy<Group extends Record<string, Method>>(group: Group, groupName: string): Group {
  const call = async (name: string, args: unknown[]) => {
    // hasOwn keeps inherited names such as toString from passing as methods. An unknown name fails
    // when it is called, not when it is read, and opens no operation.
    const method = Object.hasOwn(group, name) ? group[name] : undefined
    if (!method) throw new Error('[API] Invalid API')
    return observeOperation({
      event: 'renderer.api.proxy.request',
      context: { apiGroup: groupName, apiMethod: name, feature: 'api-proxy' },
      handler: async (operation) => {
        if (!navigator.onLine) {
          sendWarning(I18nKey.error.offline)
          operation.end({ status: 'fail', message: 'Network is not available', context: { online: false } })
          throw new Error('[API] Network is not available')
        }
        try {
          // The method is called detached from its group, so a method in a group must not rely on
          // this.
          const answer = await method(...(args as never[]))
          operation.end({ status: 'success', message: 'API request completed' })
          return answer
        } catch (error) {
          operation.addExtra({ error: serializeErrorForLog(error) })
          // The refresh is not awaited, so the caller gets the error without delay.
          if (tryGetErrorMessage(error).includes('Unauthorized')) refreshAccount()
          throw error
        }
      },
    })
  }
  return new Proxy(group, {
    // A handle must survive being awaited.
    get: (_group, name) =>
      typeof name === 'string' && name !== 'then' ? (...args: unknown[]) => call(name, args) : undefined,
  })
}

/**
 * Codes outside this table show no notice. The caller receives the code either way.
 */
const CHAT_NOTICES: Record<number, () => unknown> = {
  1: () => {
    sendWarning(I18nKey.warning.loginAndTry)
    refreshAccount()
  },
  2: () => sendWarning(I18nKey.warning.reachedUsageLimit),
  3: () => sendError(I18nKey.error.accessAIFailed),
}

const { feedback, aiChat } = ipcAction

/** What the account server offers. Every request goes through the main process, which holds the account. */
export const API = {
  aiChat: createApiGroupProxy(
    {
      async available() {
        const code = await aiChat.available()
        CHAT_NOTICES[code]?.()
        return code
      },
    },
    'aiChat',
  ),
  feedback: createApiGroupProxy(
    {
      createWithUser: (body: NewFeedbackThread) => feedback.createForUser(body),
      getInitData: (threadId?: string) => feedback.getInitData(threadId),
      getSummary: () => feedback.getSummary(),
      getList: () => feedback.getList(),
      getById: (id: string) => feedback.getById(id),
      getMessages: (id: string) => feedback.getMessages(id),
      sendMessage: (id: string, body: NewFeedbackMessage) => feedback.sendMessage(id, body),
      markRead: (id: string) => feedback.markRead(id),
      close: (id: string) => feedback.close(id),
      getAttachmentUrl: (fileId: string) => feedback.getAttachmentUrl(fileId),
      // Reads the whole file into memory, since its bytes and three plain fields are handed on
      // rather than the File itself.
      async uploadAttachment(file: File, { resourcePath, kind }: { resourcePath?: string; kind?: string } = {}) {
        const { name, type, size } = file
        const buffer = await file.arrayBuffer()
        return feedback.uploadAttachment({ file: { name, type, size, buffer }, resourcePath, kind })
      },
    },
    'feedback',
  ),
}
