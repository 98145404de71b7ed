import { cn } from '@renderer/utils/cn'
import { Separator, type SeparatorProps } from 'react-resizable-panels'

export { Group as ResizablePanelGroup, Panel as ResizablePanel } from 'react-resizable-panels'

/** A hairline that lights up when it can be dragged; the arrow keys move it too. */
export function ResizableHandle({ className, ...props }: SeparatorProps) {
  return (
    <Separator
      className={cn(
        'qm-motion-highlight relative z-1 bg-border outline-none ring-primary focus-visible:bg-primary focus-visible:ring-1 aria-[orientation=horizontal]:h-px aria-[orientation=vertical]:w-px data-[separator=active]:bg-primary data-[separator=hover]:bg-primary/60',
        className,
      )}
      {...props}
    />
  )
}
