/*
 * Draws the translate button of a note and the panel behind it, where a service is set up and a
 * translation is started or stopped. The state of the service's key is held here and handed to
 * both the job logic and the service fields, so they agree on whether a key is usable. Opening the
 * panel remembers the service and marks a failure as read; closing it may put that service back
 * and then commits the key. While a job is under way, the one button at the bottom stops it
 * instead of starting another.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { ShimmerBar } from '@renderer/components/display/shimmer-bar'
import { Popover, PopoverContent, PopoverTrigger } from '@renderer/components/overlay/popover'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useTranslationStore } from '@renderer/store/translation.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import type { TranslateService } from '@shared/translation/services'
import { Languages, TriangleAlert } from 'lucide-react'
import { useEffect, useState } from 'react'
import { TranslationServiceConfig } from '../service/translation-service-config'
import { useServiceKey } from '../service/use-service-key'
import { type NoteTranslationProps, useNoteTranslation } from './use-note-translation'

const texts = I18nKey.translation

/**
 * The first two keys are the kinds that the note's notice can have; waiting is used for a queued
 * job.
 */
const NOTICES = {
  stale: texts.messages.staleNeedsRestart,
  resume: texts.messages.resumePartialHint,
  waiting: texts.status.waiting,
}

function Notice({ kind, progress }: { kind: keyof typeof NOTICES; progress?: number }) {
  const t = useI18n()
  // Only the stale kind warns. The others are plain information and share the muted look.
  const isStale = kind === 'stale'
  const Icon = isStale ? TriangleAlert : Languages
  return (
    <p
      className={cn(
        'flex items-start gap-2 rounded-md px-2.5 py-2 text-xs',
        isStale ? 'bg-warning/10 text-warning' : 'bg-muted text-muted-foreground',
      )}
    >
      <Icon size={14} className="mt-px shrink-0" />
      {t(NOTICES[kind], { progress })}
    </p>
  )
}

/** The note header's button, and behind it the choice of a service and the start of the translation. */
export function Translation(props: NoteTranslationProps) {
  const t = useI18n()
  const [open, setOpen] = useState(false)
  // Undefined until the panel has been opened once.
  const [previousService, setPreviousService] = useState<TranslateService>()
  const serviceKey = useServiceKey()
  const note = useNoteTranslation(props, serviceKey)
  const { job, isUnderWay, notice, errorText } = note
  // Drives both the red dot on the button and the effect that reads a failure.
  const hasFailed = job?.status === 'failed'
  const setTranslateService = useTranslationStore((store) => store.actions.setTranslateService)

  function changeOpen(isOpen: boolean) {
    // While a question to the user is pending, a request to close is dropped before anything
    // changes: the panel stays, the service is not put back and the key is not committed.
    if (!isOpen && note.isAsking()) return
    setOpen(isOpen)
    if (isOpen) {
      // Read straight from the store at the moment of opening, so a choice made in the panel later
      // does not alter what is remembered.
      setPreviousService(useTranslationStore.getState().translateService)
      note.readFailure()
      return
    }
    // A service that was chosen without its key could not translate anything.
    if (previousService && !serviceKey.isUsable) setTranslateService(previousService)
    // Runs on every close that gets this far, so a key typed just before is not lost. The result
    // is not awaited, and the panel closes at once.
    void serviceKey.commit()
  }

  const { readFailure } = note
  // A failure that comes while the panel is open is read at once.
  useEffect(() => {
    // With the panel closed the failure stays unread, and the dot on the button remains until
    // someone looks.
    if (open && hasFailed) readFailure()
  }, [open, hasFailed])

  // A job that has begun never shows 0%: a progress of 0.4 rounds to 0 and is lifted to 1%.
  // Without any progress an ellipsis takes the place of the number.
  const progress = job?.progress ? `${Math.max(1, Math.round(job.progress))}%` : '…'
  // The first segment with text in it, as a silent opening would give the service fields nothing
  // to work with. It is empty when no segment has text.
  const sample = props.original.find((text) => text.trim()) ?? ''
  return (
    <Popover open={open} onOpenChange={changeOpen}>
      <PopoverTrigger
        disabled={props.disabled}
        render={
          <QmTooltipButton
            size="xs"
            variant="ghost"
            label={texts.title}
            tooltip={texts.translateNote}
            className="relative px-2"
            data-testid="note-translation"
            leftSection={
              <ShimmerBar as="span" variant="icon" animate={isUnderWay && !open} className="size-3.5">
                <Languages size={14} />
              </ShimmerBar>
            }
          >
            {/* In a narrow header the note's name needs the room. */}
            <span className="@max-3xl:hidden">{t(texts.title)}</span>
            {hasFailed && <span className="absolute top-0.5 left-4.5 size-2 rounded-full bg-destructive" />}
          </QmTooltipButton>
        }
      />
      <PopoverContent align="center" aria-label={t(texts.title)} className="flex w-80 flex-col gap-3">
        {notice && <Notice {...notice} />}
        {job?.status === 'queued' && <Notice kind="waiting" />}
        <TranslationServiceConfig isMultiline serviceKey={serviceKey} sample={sample} />
        {errorText && (
          <p role="alert" className="text-destructive text-xs">
            {errorText}
          </p>
        )}
        <QmButton
          variant={isUnderWay ? 'outline' : 'default'}
          className="w-full"
          leftSection={<Languages size={16} />}
          disabled={props.disabled || !(isUnderWay || note.canStart)}
          onClick={note.act}
        >
          {isUnderWay ? `${t(texts.actions.cancelRemaining)} ${progress}` : t(note.actionLabel)}
        </QmButton>
      </PopoverContent>
    </Popover>
  )
}
