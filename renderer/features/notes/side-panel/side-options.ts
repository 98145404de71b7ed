import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { TranscriptionSideType } from '@shared/types/enums'
import { NotebookPen, Sparkles } from 'lucide-react'

export interface SideChoice {
  sideType: TranscriptionSideType
  setSideType: (type: TranscriptionSideType) => void
}

const SIDE_TABS = [
  { value: TranscriptionSideType.AIChat, label: I18nKey.common.aiAssistantShort, Icon: Sparkles },
  { value: TranscriptionSideType.Note, label: I18nKey.transcription.side.note, Icon: NotebookPen },
]

export const isOfferedSideType = (type: unknown): type is TranscriptionSideType =>
  SIDE_TABS.some(({ value }) => value === type)

/** The tabs of the side panel, which are also the buttons of its rail. */
export function useTranscriptionSideOptions() {
  const t = useI18n()
  return SIDE_TABS.map((tab) => ({ ...tab, label: t(tab.label) }))
}
