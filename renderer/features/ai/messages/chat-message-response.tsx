/*
 * Shows the answer of a chat while it comes in, read from the store by the chat's id. Until there
 * is something other than white space, an indicator takes its place, which counts down while the
 * store holds a pause for this chat.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { useAiStore } from '@renderer/store/ai.store'
import { I18nKey } from '@shared/i18n/keys'
import { useEffect, useState } from 'react'
import { MessageFrame } from './message-frame'
import { RenderAiOutput } from './render-ai-output'

const DOT_DELAYS_MS = [0, 150, 300]

/** Whole ones, that count down to nothing. */
function useSecondsUntil(moment = 0): number {
  const [now, setNow] = useState(Date.now)
  // Rounded up, so 2300 ms left count as 3, and 0 is reached only when the moment has come.
  const seconds = Math.ceil((moment - now) / 1000)
  useEffect(() => {
    // The stored time may be old when a moment is set, which would make the count start too high
    // until the first tick.
    setNow(Date.now())
    // Without a moment no timer runs. When the moment changes, the cleanup below stops the
    // previous timer.
    if (!moment) return
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [moment])
  // The timer goes on after the moment has passed, so negative values are cut off at 0.
  return Math.max(0, seconds)
}

function ThinkingIndicator({ chatId }: { chatId: number }) {
  const t = useI18n()
  const seconds = useSecondsUntil(useAiStore((store) => store.pausedUntil[chatId]))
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
      {seconds > 0 ? t(I18nKey.aiChat.pausing, { seconds }) : t(I18nKey.aiChat.defaultChat.thinking)}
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
        {hasContent ? <RenderAiOutput isOutputting content={content} /> : <ThinkingIndicator chatId={chatId} />}
      </div>
    </MessageFrame>
  )
}
