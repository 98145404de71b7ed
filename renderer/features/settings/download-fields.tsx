/*
 * Number inputs for the download settings, in two groups: time limits, and speed with retries.
 * Both groups read their values from the download settings store and hand each change to its
 * setters, so every panel that shows them works on the same settings. The callers decide on the
 * layout and, for the second group, on the upper bounds.
 */
import { QmNumberInput } from '@renderer/components/input/number-input'
import {
  useDownloadConfigActionsSelector,
  useDownloadConfigDataSelector,
} from '@renderer/store/download-settings.store'
import { I18nKey } from '@shared/i18n/keys'
import { Clock, Gauge, RefreshCw } from 'lucide-react'

// These settings count for models and for links, and stand in the panels of both.

const { recognitionTimeout, timeout, timeoutDescription } = I18nKey.linkTranscription.settings
const texts = I18nKey.settings.downloads

export function TimeLimitFields({ isMultiline }: { isMultiline?: boolean }) {
  const config = useDownloadConfigDataSelector()
  const actions = useDownloadConfigActionsSelector()
  // Shared by both inputs: whole seconds up to 3600, which is one hour. The lower bounds differ, 5
  // for recognition and 30 for the other limit, each with a stepper of the same size.
  const seconds = { isMultiline, decimalScale: 0, max: 3600, suffix: ' s', leftSection: <Clock size={14} /> }
  return (
    <>
      <QmNumberInput
        {...seconds}
        label={recognitionTimeout}
        min={5}
        stepper={5}
        value={config.recognitionTimeoutSeconds}
        onValueChange={actions.setRecognitionTimeoutSeconds}
      />
      <QmNumberInput
        {...seconds}
        label={timeout}
        tooltip={timeoutDescription}
        min={30}
        stepper={30}
        value={config.timeoutSeconds}
        onValueChange={actions.setTimeoutSeconds}
      />
    </>
  )
}

interface SpeedAndRetryFieldsProps {
  isMultiline?: boolean
  /** In megabytes a second. */
  maxSpeed?: number
  /**
   * Required, unlike maxSpeed; when that is left out, the speed input gets no upper bound.
   */
  maxRetries: number
}

/**
 * Both values may go down to 0. Only the retries are held to whole numbers through decimalScale;
 * the speed input sets no such limit.
 */
export function SpeedAndRetryFields({ isMultiline, maxSpeed, maxRetries }: SpeedAndRetryFieldsProps) {
  const config = useDownloadConfigDataSelector()
  const actions = useDownloadConfigActionsSelector()
  return (
    <>
      <QmNumberInput
        isMultiline={isMultiline}
        label={texts.downloadSpeedLimit}
        tooltip={texts.downloadSpeedLimitDesc}
        leftSection={<Gauge size={14} />}
        min={0}
        max={maxSpeed}
        suffix=" MB/s"
        value={config.downloadSpeedLimitMBps}
        onValueChange={actions.setDownloadSpeedLimitMBps}
      />
      <QmNumberInput
        isMultiline={isMultiline}
        decimalScale={0}
        label={texts.retryAttempts}
        tooltip={texts.retryAttemptsDesc}
        leftSection={<RefreshCw size={14} />}
        min={0}
        max={maxRetries}
        value={config.maxRetryAttempts}
        onValueChange={actions.setMaxRetryAttempts}
      />
    </>
  )
}
