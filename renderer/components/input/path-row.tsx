import { cn } from '@renderer/utils/cn'
import type { ReactNode } from 'react'
import { TruncatedTooltipText } from '../display/truncated-tooltip-text'
import { ControlFrame, type FrameProps } from '../frame/control-frame'

/** The look of the buttons beside a path. */
export const PATH_ACTION = { size: 'mini-icon', variant: 'ghost', className: 'text-muted-foreground' } as const

interface PathRowProps extends FrameProps {
  value: string
  onClick: () => unknown
  valueButtonTestId?: string
  /** The buttons beside the path. */
  children: ReactNode
}

/** A labelled path that can be pressed. */
export function PathRow({ value, onClick, valueButtonTestId, children, ...frame }: PathRowProps) {
  return (
    <ControlFrame {...frame}>
      {(aria) => (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset would not shrink with the row
        <div role="group" {...aria} className="flex items-center gap-1">
          <TruncatedTooltipText
            as="button"
            type="button"
            text={value || '-'}
            tooltip={value}
            truncate={!frame.isMultiline}
            data-testid={valueButtonTestId}
            className={cn(
              'qm-motion-highlight min-h-8 grow basis-50 rounded-md bg-muted px-2.5 text-left text-xs hover:bg-secondary',
              frame.isMultiline && 'wrap-anywhere py-1.5',
              value ? 'text-secondary-foreground underline-offset-2 hover:underline' : 'text-muted-foreground',
            )}
            onClick={onClick}
          />
          {children}
        </div>
      )}
    </ControlFrame>
  )
}
