/*
 * Draws one interrupted recording as a list item: a checkbox with its scene, the last error if
 * there is one, and four details about its files. The card holds no state of its own. Whether it
 * is picked is read from the recovery store and changed there, which is how the dialog's buttons
 * know what to work on.
 */
import { Checkbox } from '@renderer/components/choice/checkbox'
import { TruncatedTooltipText } from '@renderer/components/display/truncated-tooltip-text'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useRecordingRecoveryActions, useRecordingRecoveryData } from '@renderer/store/recording/recovery.store'
import { cn } from '@renderer/utils/cn'
import { formatDate } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import type { PendingRecording, RecordingScene } from '@shared/types/recording'
import { humanFileSize } from '@shared/utils/file-size'
import { CircleAlert } from 'lucide-react'
import { useId } from 'react'
import { mapRecordingRecoveryErrorToI18nKey } from './recovery-error'

const texts = I18nKey.recording.recovery

/**
 * Holds text keys, which are translated only when drawn. The Record type makes a new scene without
 * a label fail to compile.
 */
const RECOVERY_SCENE_LABEL_MAP: Record<RecordingScene, string> = {
  'microphone-record': texts.scenes.microphoneRecord,
  'app-record': texts.scenes.appRecord,
  'realtime-microphone': texts.scenes.realtimeMicrophone,
  'realtime-app': texts.scenes.realtimeApp,
  'global-realtime': texts.scenes.globalRealtime,
}

/**
 * Translates the label, which is a text key, but shows the value as it is. min-w-0 lets a long
 * path shrink within its grid column so that it can be truncated.
 */
function Detail({ label, value }: { label: string; value: string }) {
  const t = useI18n()
  return (
    <div className="min-w-0">
      <dt className="text-muted-foreground">{t(label)}</dt>
      <dd className="flex min-w-0">
        <TruncatedTooltipText text={value} />
      </dd>
    </div>
  )
}

/** One interrupted recording, which can be picked for the buttons below. */
export function PendingCard({ session }: { session: PendingRecording }) {
  const t = useI18n()
  // Ties the label to its checkbox, so that a click on the scene's name toggles it too. It has to
  // differ from card to card.
  const id = useId()
  // actionLoading is undefined only while no action runs. Until then the checkbox is locked, so
  // the selection can't be changed by hand under a running action.
  const { selectedSessionIds, actionLoading } = useRecordingRecoveryData()
  const { toggleSelectedSession } = useRecordingRecoveryActions()
  const isSelected = selectedSessionIds.includes(session.sessionId)
  // The raw error is never shown itself: one that contains "ENOSPC" appears as the text for full
  // storage, an unknown one as the general failure to save.
  return (
    <li className={cn('rounded-lg border p-3.5', isSelected && 'border-primary/50 bg-primary/5')}>
      <label htmlFor={id} className="flex items-center gap-2.5 font-medium">
        <Checkbox
          id={id}
          checked={isSelected}
          disabled={actionLoading !== undefined}
          onCheckedChange={() => toggleSelectedSession(session.sessionId)}
        />
        {t(RECOVERY_SCENE_LABEL_MAP[session.scene])}
      </label>
      {session.lastError && (
        <p className="mt-2.5 ml-6.5 flex gap-1.5 rounded-md bg-destructive/10 px-2.5 py-1.5 text-destructive text-xs">
          <CircleAlert size={14} className="mt-px shrink-0" />
          <span>
            {t(texts.lastError)}: {t(mapRecordingRecoveryErrorToI18nKey(session.lastError))}
          </span>
        </p>
      )}
      <dl className="mt-2.5 ml-6.5 grid grid-cols-2 gap-x-6 gap-y-2 text-xs">
        <Detail label={texts.targetFile} value={session.finalFileName} />
        <Detail label={texts.saveLocation} value={session.saveLocation} />
        <Detail label={texts.tempFileSize} value={humanFileSize(session.tempFileSize)} />
        <Detail label={texts.startTime} value={formatDate(session.startedAt)} />
      </dl>
    </li>
  )
}
