/*
 * Lets the user pick which video or audio format of a recognized link to download, then starts
 * that download. Formats come from the task, or are looked up once if it has none, and are split
 * into two tabs with a starting choice. Each pick goes both into local state, which drives the
 * dialog, and into the stored task, which outlives it. The task prop is a snapshot, so what
 * changes while the dialog is open has to be read from the state here.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { RelativeTime } from '@renderer/components/display/relative-time'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@renderer/components/layout/tabs'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useDownloadConfigStore } from '@renderer/store/download-settings.store'
import { useLinkTranscriptionActionsSelector } from '@renderer/store/link.store'
import { formatDate } from '@renderer/utils/date'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkMediaFormat, LinkTranscriptionTask } from '@shared/link/task'
import { tryGetErrorMessage } from '@shared/log/errors'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { TriangleAlert } from 'lucide-react'
import { useEffect, useState } from 'react'
import { chooseFormat, formatsOfTabs, hasSound, MEDIA_TABS, type MediaTab } from './format-choice'
import { FormatList } from './format-list'

/** Sites hand out addresses that last for a while only. */
const RECOGNITION_STALE_MINUTES = 30

/** With these the main process answers when it starts no download at all. */
const REFUSALS = ['Task not found', 'Task is not ready for download']

const { linkTranscription: TEXTS } = I18nKey

interface DownloadFormatDialogProps {
  opened: boolean
  onClose: () => void
  /** As it was when the dialog opened. */
  task: LinkTranscriptionTask
}

function RecognitionTime({ recognitionAt }: Pick<LinkTranscriptionTask, 'recognitionAt'>) {
  const t = useI18n()
  // Whole minutes, rounded down: at 30 min 59 s this gives 30 and no warning, at 31 min the
  // warning appears. An unknown time counts as 0, which shows '--' and never warns.
  const minutes = recognitionAt ? Math.floor((Date.now() - recognitionAt) / 60_000) : 0
  return (
    <div className="space-y-1 text-muted-foreground text-xs">
      <p>
        {t(TEXTS.downloadInfo.recognizedAt)}:{' '}
        <span className="tabular-nums">
          {recognitionAt ? (
            <>
              {formatDate(recognitionAt)} (<RelativeTime date={new Date(recognitionAt).toISOString()} />)
            </>
          ) : (
            '--'
          )}
        </span>
      </p>
      {minutes > RECOGNITION_STALE_MINUTES && (
        <p className="text-warning">
          {t(TEXTS.downloadInfo.recognitionStaleWarning, { minutes: RECOGNITION_STALE_MINUTES })}
        </p>
      )}
    </div>
  )
}

function NoSoundNotice() {
  const t = useI18n()
  // The hint about the browser session is added only while that session is switched off, since it
  // would be no help otherwise.
  const isSessionOff = useDownloadConfigStore((store) => store.browserSession.mode === 'off')
  return (
    <div role="status" className="flex gap-2 rounded-lg bg-warning/10 p-3 text-sm text-warning">
      <TriangleAlert size={16} className="mt-0.5 shrink-0" />
      <div>
        <p>{t(TEXTS.errorMessages.audioNotAvailable)}</p>
        {isSessionOff && <p className="text-xs">{t(TEXTS.errorSuggestions.browserSessionOff)}</p>}
      </div>
    </div>
  )
}

/** Nobody has to choose where there is one way to the sound. */
function beginWith(formats: LinkMediaFormat[] | undefined, selected: LinkMediaFormat | undefined) {
  // The audio tab opens first only when there is sound and no picture at all; with no formats it
  // stays on video with nothing chosen.
  const { video, audio } = formatsOfTabs(formats)
  const tab: MediaTab = video.length === 0 && audio.length > 0 ? 'audio' : 'video'
  const [first, second] = [...video, ...audio]
  // An earlier choice wins. Otherwise the first format is taken when the tab is audio, where it is
  // the top of the sorted list, or when it is the only one. One video and no audio gives that
  // video; one video and one audio gives undefined, and the user has to choose.
  return { tab, chosen: selected ?? (tab === 'audio' || !second ? first : undefined) }
}

export function DownloadFormatDialog({ opened, onClose, task }: DownloadFormatDialogProps) {
  const t = useI18n()
  const { updateTask, startDownload, recognizeTask, findFormats } = useLinkTranscriptionActionsSelector()
  const [formats, setFormats] = useState(task.recognition?.formats)
  const offered = formatsOfTabs(formats)
  // Tab and choice share one state, so no render can show a new tab with the choice of the old
  // one.
  const [{ tab, chosen }, setChoice] = useState(() => beginWith(formats, task.selectedFormat))
  const isWaiting = task.status === Status.PrepareDownload
  // True only if some picture is silent and no separate sound exists to go with it. An empty or
  // still unknown list gives false, so the notice does not show while formats are being looked up.
  const lacksSound = offered.audio.length === 0 && offered.video.some(({ hasAudio }) => !hasAudio)

  // Runs only while the task waits for a download and has no formats yet. A failed lookup is
  // stored as an empty list: that counts as an answer, so the effect does not ask again and the
  // list shows its empty state instead of waiting on.
  useEffect(() => {
    if (!isWaiting || formats) return
    const show = (found: LinkMediaFormat[]) => {
      setFormats(found)
      setChoice(beginWith(found, undefined))
    }
    findFormats(task.id).then(show, () => show([]))
  }, [isWaiting, formats, findFormats, task.id])

  /** The task keeps the choice, so that it is there when the dialog opens again. */
  function choose(selectedFormat: LinkMediaFormat | undefined, inTab = tab) {
    // Both writes are needed: the snapshot in the task prop does not follow updateTask, so the
    // dialog itself would not show the new choice without the local one.
    setChoice({ tab: inTab, chosen: selectedFormat })
    updateTask(task.id, { selectedFormat })
  }

  function showTab(next: MediaTab) {
    // Without this, choosing the open tab again would replace the user's pick with the first
    // format of that tab.
    if (next === tab) return
    const first = offered[next][0]
    // Changing tabs selects the best format of the new one, paired with sound if it is a silent
    // video. An empty tab clears the choice, in the stored task too, which disables the download
    // button.
    choose(first && chooseFormat(first, offered.audio), next)
  }

  function download() {
    if (!chosen) return
    // The dialog closes before the download is asked for, so the promise is handled after it has
    // gone and a refusal can only be told by a notification.
    onClose()
    startDownload([task.id], chosen).catch((error) => {
      // A download that began, and failed later, is told by its own event.
      if (REFUSALS.includes(tryGetErrorMessage(error))) sendError(TEXTS.operationErrors.startDownloadFailed)
    })
  }

  async function recognizeAgain() {
    // Closing waits for the recognition to succeed. The formats in state would not follow a new
    // result, because the effect above only fills them when they are absent.
    await recognizeTask(task.id)
    onClose()
  }

  // Both actions need a task that waits for its download. Recognizing again is also barred once a
  // file exists, and starting needs a choice that brings sound, so a silent video without an audio
  // partner can be selected but not downloaded.
  const footer = (
    <>
      <QmButton size="md" variant="outline" label={TEXTS.cancel} onClick={onClose} />
      <QmButton
        size="md"
        variant="outline"
        label={TEXTS.reRecognize}
        disabled={!isWaiting || Boolean(task.downloadedFilePath)}
        onClick={recognizeAgain}
      />
      <QmButton
        size="md"
        label={TEXTS.startDownload}
        disabled={!isWaiting || !chosen || !hasSound(chosen)}
        onClick={download}
      />
    </>
  )

  // Each listed format has already been through chooseFormat, so the object that comes back from
  // the list carries its audio partner and can be stored as it is. Formats that are still
  // undefined are passed on as such, which lets the list tell waiting from empty.
  return (
    <QmModal
      opened={opened}
      onClose={onClose}
      size="xl"
      title={TEXTS.quality.selectQuality}
      desc={TEXTS.downloadInfo.chooseQuality}
      scrollMode="content-fit"
      bodyClassName="space-y-3"
      withFooter
      withFooterBorder
      footer={footer}
    >
      <RecognitionTime recognitionAt={task.recognitionAt} />
      {isWaiting && lacksSound && <NoSoundNotice />}
      <Tabs value={tab} onValueChange={showTab}>
        <TabsList>
          {MEDIA_TABS.map((name) => (
            <TabsTrigger key={name} value={name}>
              {t(TEXTS.quality[name])}
              <span className="text-muted-foreground text-xs tabular-nums">{offered[name].length}</span>
            </TabsTrigger>
          ))}
        </TabsList>
        {MEDIA_TABS.map((name) => (
          <TabsContent key={name} value={name} className="pt-3">
            <FormatList
              label={TEXTS.quality[name]}
              formats={formats && offered[name].map((format) => chooseFormat(format, offered.audio))}
              chosenId={chosen?.formatId}
              onChoose={(format) => choose(format)}
            />
          </TabsContent>
        ))}
      </Tabs>
    </QmModal>
  )
}
