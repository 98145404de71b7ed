import { cn } from '@renderer/utils/cn'
import type { ReactNode } from 'react'
import { Badge } from '../display/badge'
import { QmTooltip } from '../overlay/qm-tooltip'
import { translateNode, useI18n } from '../text/use-i18n'

/** The texts are translation keys; one that is no key shows unchanged. */
export interface LabelProps {
  label?: string
  tooltip?: string
  desc?: string
  tag?: ReactNode
  required?: boolean
}

export interface QmHelpProps extends LabelProps {
  suffix?: ReactNode
  isMiniSize?: boolean
  className?: string
  /** For the control that names itself by these texts. */
  labelId?: string
  descId?: string
  /** For the control that a click on the label switches. */
  controlId?: string
}

export function QmHelp(props: QmHelpProps) {
  const { label, required, tooltip, tag, desc, suffix, isMiniSize, className, labelId, descId, controlId } = props
  const t = useI18n()
  const text = label && t(label)
  return (
    // As wide as its longest word, at least: a control beside it gives way.
    <div className={cn('flex flex-col gap-0.5', !className?.includes('w-') && 'flex-1')}>
      <div
        data-qm-help-label="true"
        className={cn(
          'flex items-center gap-x-1.5',
          Boolean(tag) && 'flex-wrap',
          isMiniSize ? 'text-xs' : 'text-sm',
          className,
        )}
      >
        {/* Where room is short, the tag goes below rather than breaking the label's words. */}
        <div className="flex min-w-0 items-center gap-1.5">
          <span className="wrap-break-word min-w-0 hyphens-auto">
            {controlId ? (
              <label id={labelId} htmlFor={controlId}>
                {text}
              </label>
            ) : (
              <span id={labelId}>{text}</span>
            )}
            {required && (
              <span aria-hidden className="ml-0.5 text-destructive">
                *
              </span>
            )}
          </span>
          {tooltip && <QmTooltip tooltip={tooltip} />}
        </div>
        {tag && (
          <Badge variant="warning" size="xs" className="bg-warning/10 px-1.5 text-[11px] text-warning">
            {translateNode(t, tag)}
          </Badge>
        )}
        {suffix}
      </div>
      {desc && (
        <p id={descId} className="text-muted-foreground text-xs">
          {t(desc)}
        </p>
      )}
    </div>
  )
}
