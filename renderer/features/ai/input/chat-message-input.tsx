/*
 * Draws the box in which the next message of a chat is written, with the select of its service,
 * the ready prompts and a button that sends or stops. useChatMessage holds the text and does the
 * sending. useBoundService finds out whether the chat's service still exists, and its result both
 * blocks sending and feeds the select. The loading state in the store decides which of the two
 * buttons is there.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { useAiStore } from '@renderer/store/ai.store'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import { type AiChat, OFFICIAL_AI_SERVICE_ID } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { Ellipsis, SendHorizontal, Square } from 'lucide-react'
import { useMemo } from 'react'
import { AiServiceSelect } from './ai-service-select'
import { AutosizeTextarea } from './autosize-textarea'
import { PromptCommand } from './prompt-command'
import { useChatMessage } from './use-chat-message'

const { aiChat: texts, common } = I18nKey

interface ChatMessageInputProps {
  chat: AiChat | null
  /** Pixels from which on the text scrolls. */
  maxHeight: number
  /** Whether the page is there for this box, so that one can write at once. */
  takesFocus?: boolean
  onResetContext: () => unknown
}

/** A chat may name a service that has been removed since. */
function useBoundService(chat: AiChat | null) {
  const t = useI18n()
  const aiServices = useAiServiceStore((store) => store.aiServices)
  // No chat and a chat that names no service both end as null, which means not bound.
  const serviceId = chat?.aiServiceId ?? null
  // The built-in service is exempt from the search, so a chat bound to it is not reported as
  // missing for want of a record in the list.
  const isMissing =
    serviceId !== null && serviceId !== OFFICIAL_AI_SERVICE_ID && !aiServices.some(({ id }) => id === serviceId)
  // The name has to come from the chat, since the list no longer has the service. Without a name
  // there is no extra option, but isMissing stays true and sending stays off.
  const name = isMissing ? chat?.aiService?.name : undefined
  // The object keeps its identity between renders because AiServiceSelect builds its options anew
  // whenever it changes.
  const missingOption = useMemo(
    () => (name ? { value: String(serviceId), label: t(texts.deletedServiceLabel, { name }) } : undefined),
    [name, serviceId, t],
  )
  // An undefined value makes AiServiceSelect show the service that is chosen in the store.
  return { isMissing, missingOption, value: serviceId === null ? undefined : String(serviceId) }
}

/**
 * The text is taken from the chat's draft at mount only, so this component counts on being mounted
 * anew for each chat.
 */
function InputBox({ chat, maxHeight, takesFocus = false, onResetContext }: ChatMessageInputProps) {
  const t = useI18n()
  const isLoading = useAiStore((store) => (chat ? (store.chatMessageLoading[chat.id] ?? false) : false))
  const { isMissing, missingOption, value } = useBoundService(chat)
  // With an account this is always true. Without one, a bound chat needs at least one service in
  // the list, and an unbound chat needs one chosen in the store. The value is a string, so even
  // '0' counts as bound.
  const hasService = useAiServiceStore(
    ({ aiServices, aiService }) => CONFIG.hasAccount || (value ? aiServices.length > 0 : aiService !== null),
  )
  // The hook is told about a missing service too, because Enter calls send without passing the
  // disabled button.
  const { input, message, setMessage, send, stop, onSelectPrompt, handleKeyPress, operations } = useChatMessage(
    chat,
    !isMissing,
  )
  usePageActiveEffect(() => {
    if (takesFocus) input.current?.focus()
  }, [takesFocus, input])
  return (
    <div className="@container m-3 mt-1 shrink-0 rounded-xl border border-input bg-background p-2 shadow-xs focus-within:border-primary/50">
      <AutosizeTextarea
        ref={input}
        data-testid="ai-chat-input"
        aria-label={t(texts.defaultChat.typeMessage)}
        placeholder={t(texts.defaultChat.typeMessage)}
        minHeight={44}
        maxHeight={maxHeight}
        value={message}
        // The first chat may still be on its way, and brings a box of its own.
        disabled={!chat}
        className="border-0 bg-transparent shadow-none outline-none placeholder:text-balance"
        onChange={(event) => setMessage(event.target.value)}
        onKeyDown={handleKeyPress}
      />
      <div className="flex flex-wrap items-center gap-1.5 pt-1">
        <AiServiceSelect
          className="w-auto shrink-0 grow basis-full @min-[19.5rem]:basis-28 @sm:max-w-44"
          value={value}
          missingOption={missingOption}
          onChange={operations && ((id) => operations.chooseService(Number(id)))}
        />
        <PromptCommand onClick={onSelectPrompt} />
        <QmDropdownMenu
          tooltip={common.other}
          icon={<Ellipsis size={16} />}
          align="start"
          options={[{ value: 'reset', label: texts.chatToolbar.resetContext, onClick: onResetContext }]}
        />
        {isLoading ? (
          <QmTooltipButton
            size="icon"
            variant="destructive"
            className="ml-auto"
            tooltip={texts.stop}
            leftSection={<Square size={12} fill="currentColor" />}
            data-testid="ai-chat-stop-button"
            onClick={stop}
          />
        ) : (
          <QmButton
            size="xs"
            className="ml-auto @max-sm:[&>span]:hidden"
            label={common.send}
            leftSection={<SendHorizontal size={14} />}
            disabled={!message || isMissing || !chat}
            data-testid="ai-chat-send-button"
            onClick={send}
          />
        )}
      </div>
      {!hasService && <p className="px-1 pt-1.5 text-muted-foreground text-xs">{t(texts.failure.noBuiltIn)}</p>}
      {isMissing && (
        <p role="alert" data-testid="ai-chat-bound-service-warning" className="px-1 pt-1.5 text-destructive text-xs">
          {t(texts.boundServiceDeleted)}
        </p>
      )}
    </div>
  )
}

/** Each chat has a box of its own, so that no text goes to another one. */
export function ChatMessageInput(props: ChatMessageInputProps) {
  // Another key makes React drop the old box with its state. The box for 'none' is likewise
  // replaced as soon as there is a chat.
  return <InputBox key={props.chat?.id ?? 'none'} {...props} />
}
