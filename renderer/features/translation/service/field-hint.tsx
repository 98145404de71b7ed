import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'

/** What is still missing. It stands under the control, which `isMultiline` puts at the left. */
export function FieldHint({ text, isMultiline }: { text: string; isMultiline?: boolean }) {
  const t = useI18n()
  return <p className={cn('mt-1 text-warning text-xs', !isMultiline && 'text-right')}>{t(text)}</p>
}
