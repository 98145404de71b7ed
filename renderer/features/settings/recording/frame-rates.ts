/*
 * Derives the highest usable frame rate from the measured display rate and builds the options of
 * the frame rate selects from it.
 */
import { APP_RECORDING_FRAME_RATES } from '@renderer/config/recording'
import { I18nKey } from '@shared/i18n/keys'

const texts = I18nKey.settings.recordingAndSave
/**
 * Stands in until a display has been measured. A measured rate is rounded and raised to at least
 * 15: 59.94 gives 60, which keeps the 60 option open, and 7 gives 15.
 */
const DEFAULT_UNDETECTED_FRAME_RATE_LIMIT = 60

/** The most that the display shows, as far as we know. */
export const frameRateLimit = (detected: number | null): number =>
  detected === null ? DEFAULT_UNDETECTED_FRAME_RATE_LIMIT : Math.max(15, Math.round(detected))

/**
 * The bounds are inclusive, so 60 still has its own text and 90 gets the one for high rates.
 */
function describe(rate: number): string {
  if (rate <= 15) return texts.recordingFrameRate15Desc
  if (rate <= 30) return texts.recordingFrameRate30Desc
  return rate <= 60 ? texts.recordingFrameRate60Desc : texts.recordingFrameRateHighDesc
}

export const toRateOption = (rate: number, description: string) => ({
  value: String(rate),
  label: `${rate} fps`,
  description,
})

/**
 * Rates above the limit stay in the list, disabled and with the reason as their description. With
 * a limit of 60, 60 can be chosen and 90 cannot.
 */
export const recordingRateOptions = (limit: number) =>
  APP_RECORDING_FRAME_RATES.map((rate) =>
    rate > limit
      ? { ...toRateOption(rate, texts.recordingFrameRateDetectedLimitDesc), disabled: true }
      : toRateOption(rate, describe(rate)),
  )
