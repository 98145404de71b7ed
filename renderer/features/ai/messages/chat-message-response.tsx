import { useI18n } from '@renderer/components/text/use-i18n'
import { useAiStore } from '@renderer/store/ai.store'
import { I18nKey } from '@shared/i18n/keys'
import { MessageFrame } from './message-frame'
import { RenderAiOutput } from './render-ai-output'

const DOT_DELAYS_MS = [0, 150, 300]

function ThinkingIndicator() {
  const t = useI18n()
  return (
    <p className="flex items-center gap-2 text-muted-foreground text-sm">
      <span aria-hidden className="flex gap-1">
        {DOT_DELAYS_MS.map((delay) => (
          <span
            key={delay}
            className="size-1.5 animate-bounce rounded-full bg-current motion-reduce:animate-none"
            style={{ animationDelay: `${delay}ms` }}
          />
        ))}
      </span>
      {t(I18nKey.aiChat.defaultChat.thinking)}
    </p>
  )
}

/** The answer while it comes in. It alone is drawn anew with each piece. */
export function ChatMessageResponse({ chatId }: { chatId: number }) {
  const t = useI18n()
  const content = useAiStore((store) => store.latestAiResponse[chatId] ?? '')
  const hasContent = content.trim() !== ''
  return (
    <MessageFrame
      status={!hasContent && t(I18nKey.common.generating)}
      aria-busy
      data-testid="ai-chat-message-streaming"
    >
      <div className="w-full text-sm">
        {hasContent ? <RenderAiOutput isOutputting content={content} /> : <ThinkingIndicator />}
      </div>
    </MessageFrame>
  )
}
