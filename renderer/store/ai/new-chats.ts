import { i18nT } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { useAiServiceStore } from '@renderer/store/ai-service.store'
import { type NewAiChat, OFFICIAL_AI_SERVICE_ID } from '@shared/ai/records'
import { I18nKey } from '@shared/i18n/keys'
import { displayedSegments, type RunHistory } from '@shared/types/records'

/** The length from which a transcript goes on in another message. */
const SINGLE_CHAT_MESSAGE_LENGTH_LIMIT = 4000

/** None in a build without a service of its own, while none is in use: the first question then decides. */
export const selectedServiceId = (): number | null =>
  useAiServiceStore.getState().aiService?.id ?? (CONFIG.hasAccount ? OFFICIAL_AI_SERVICE_ID : null)

/** A transcript as messages of a bearable length. Each begins with the prefix. */
export function formatTranscription(
  run: Pick<RunHistory, 'transcripts' | 'editTranscripts'>,
  prefix: string,
): string[] {
  const messages: string[][] = []
  let length = 0
  for (const segment of displayedSegments(run)) {
    if (!segment) continue
    length += segment.text.length
    const isFull = length >= SINGLE_CHAT_MESSAGE_LENGTH_LIMIT
    if (isFull) length = 0
    if (isFull || messages.length === 0) messages.push([prefix])
    messages.at(-1)?.push(segment.text)
  }
  return messages.map((lines) => lines.join('\n'))
}

/** A chat about a note: the service gets the transcript with the first question, and the user does not see it. */
export function generateAiChatByRunHistory(run: RunHistory, aiServiceId: number | null): NewAiChat {
  const { title, transcribeContent } = I18nKey.transcription.side.defaultChat
  const parts = formatTranscription(run, i18nT(transcribeContent))
  const hidden = { role: 'user', isFinished: true, isFailed: false, failure: null, hidden: true } as const
  return {
    title: i18nT(title),
    mediaId: run.mediaId,
    runHistoryId: run.id,
    aiServiceId,
    messages: parts.map((content) => ({ ...hidden, content })),
  }
}

export function generateNormalAiChat(aiServiceId: number | null): NewAiChat {
  return { title: i18nT(I18nKey.aiChat.defaultChat.title), aiServiceId, messages: [] }
}
