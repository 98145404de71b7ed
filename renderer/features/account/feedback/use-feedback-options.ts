/*
 * Lists the feedback types with icon and translated label for a picker, and finds the label of a
 * given type.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { FeedbackType } from '@shared/types/enums'
import { Bug, Flag, Lightbulb } from 'lucide-react'

const ICONS = { [FeedbackType.Advice]: Lightbulb, [FeedbackType.Issue]: Bug, [FeedbackType.Demand]: Flag }

/** The support side knows the types by their values, whatever they are called here. */
export function useFeedbackOptions() {
  const t = useI18n()
  return {
    feedbackTypeOptions: Object.values(FeedbackType).map((value) => ({
      value,
      icon: ICONS[value],
      label: t(I18nKey.feedbackCenter.types[value]),
    })),
  }
}

export type FeedbackTypeOptions = ReturnType<typeof useFeedbackOptions>['feedbackTypeOptions']

/**
 * A type that is not among the options is shown by its raw value, so an unknown one still has a
 * text.
 */
export const labelOfType = (options: FeedbackTypeOptions, type: string) =>
  options.find(({ value }) => value === type)?.label ?? type
