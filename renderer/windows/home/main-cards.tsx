/*
 * Shows the two cards of the home page that start a transcription from files. Both lead to the
 * same file chooser and differ in whether it accepts several files. A card runs its own action,
 * shows a spinner until that settles and passes a failure on to the user.
 */
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { useI18n } from '@renderer/components/text/use-i18n'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import type { LucideIcon } from 'lucide-react'
import { ChevronRight, FileAudio, Files } from 'lucide-react'
import { useState } from 'react'
import { chooseFilesForTranscription } from './open-files'

interface MainCard {
  /**
   * Serves as the React key and as the end of the test id: 'files' gives home-card-files.
   */
  id: string
  title: string
  desc: string
  icon: LucideIcon
  onClick(): Promise<void>
}

function useMainCards(): MainCard[] {
  const t = useI18n()
  // Turns a pair of text keys into translated texts, to be spread into a card. It runs on each
  // render, so the cards follow the language that t uses.
  const textsOf = ({ title, desc }: { title: string; desc: string }) => ({ title: t(title), desc: t(desc) })
  const { files, batch } = I18nKey.home.mainCards
  return [
    {
      id: 'files',
      ...textsOf(files),
      icon: FileAudio,
      onClick: () => chooseFilesForTranscription({ multiple: false }),
    },
    { id: 'batch', ...textsOf(batch), icon: Files, onClick: () => chooseFilesForTranscription({ multiple: true }) },
  ]
}

function Card({ id, title, desc, icon: Icon, onClick }: MainCard) {
  // Held per card, so a running action makes just its own card busy.
  const [isBusy, setIsBusy] = useState(false)

  // The catch comes before the reset: a rejected action is shown and then counts as settled, so
  // the card becomes usable again. While it is busy the button has no click handler but is not
  // disabled, which lets it keep the keyboard focus.
  async function start() {
    setIsBusy(true)
    await onClick().catch(showFailure)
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
        <span className="block truncate font-medium">{title}</span>
        <span className="mt-0.5 line-clamp-2 text-muted-foreground text-xs">{desc}</span>
      </span>
      <ChevronRight size={16} className="text-control group-hover:text-primary" />
    </button>
  )
}

export function MainCards() {
  const cards = useMainCards()
  return (
    <div className="grid grid-cols-2 gap-4">
      {cards.map((card) => (
        <Card key={card.id} {...card} />
      ))}
    </div>
  )
}
