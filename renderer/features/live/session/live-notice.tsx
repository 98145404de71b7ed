import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { TriangleAlert } from 'lucide-react'

/** Stands in a session's window as long as what it says is true. */
export function LiveNotice({ text, className }: { text?: string; className?: string }) {
  const t = useI18n()
  return (
    <div role="status">
      {text && (
        <p className={cn('flex items-start gap-2 rounded-lg bg-warning/10 px-3 py-2 text-sm', className)}>
          <TriangleAlert size={16} className="mt-0.5 shrink-0 text-warning" />
          {t(text)}
        </p>
      )}
    </div>
  )
}
