import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { useI18n } from '@renderer/components/text/use-i18n'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { ChevronRight, FileAudio, Files, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { chooseFilesForTranscription } from './open-files'

interface MainCard {
  id: string
  texts: { title: string; desc: string }
  icon: LucideIcon
  run(): Promise<void>
}

const { mainCards } = I18nKey.home

const MAIN_CARDS: MainCard[] = [
  { id: 'files', texts: mainCards.files, icon: FileAudio, run: () => chooseFilesForTranscription({ multiple: false }) },
  { id: 'batch', texts: mainCards.batch, icon: Files, run: () => chooseFilesForTranscription({ multiple: true }) },
]

function Card({ id, texts, icon: Icon, run }: MainCard) {
  const t = useI18n()
  const [isBusy, setIsBusy] = useState(false)

  async function start() {
    setIsBusy(true)
    await run().catch((error) => sendError(tryGetErrorMessage(error)))
    setIsBusy(false)
  }

  return (
    <button
      type="button"
      data-testid={`home-card-${id}`}
      aria-busy={isBusy}
      onClick={isBusy ? undefined : start}
      className="qm-motion-highlight group flex items-center gap-3.5 rounded-xl border bg-card p-4 text-left shadow-xs hover:border-primary/50"
    >
      <span className="grid size-10 shrink-0 place-items-center rounded-lg bg-primary/10 text-primary">
        {isBusy ? <LoadingSpinner /> : <Icon size={20} />}
      </span>
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{t(texts.title)}</span>
        <span className="mt-0.5 line-clamp-2 text-muted-foreground text-xs">{t(texts.desc)}</span>
      </span>
      <ChevronRight size={16} className="text-control group-hover:text-primary" />
    </button>
  )
}

export function MainCards() {
  return (
    <div className="grid grid-cols-2 gap-4">
      {MAIN_CARDS.map((card) => (
        <Card key={card.id} {...card} />
      ))}
    </div>
  )
}
