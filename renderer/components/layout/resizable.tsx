/*
 * Passes on the group and the panel of react-resizable-panels and adds a styled separator to put
 * between panels.
 */
import { cn } from '@renderer/utils/cn'
import { Separator, type SeparatorProps } from 'react-resizable-panels'

export { Group as ResizablePanelGroup, Panel as ResizablePanel } from 'react-resizable-panels'

/** A hairline that lights up when it can be dragged; the arrow keys move it too. */
export function ResizableHandle({ withHandle, className, ...props }: SeparatorProps & { withHandle?: boolean }) {
  // The separator's `aria-orientation` decides which side is one pixel thin, and turns the
  // optional grip with it. `withHandle` is taken out of the props so that it doesn't reach the
  // library's component.
  return (
    <Separator
      className={cn(
        'qm-motion-highlight relative z-1 bg-border outline-none ring-primary focus-visible:bg-primary focus-visible:ring-1 aria-[orientation=horizontal]:h-px aria-[orientation=vertical]:w-px data-[separator=active]:bg-primary data-[separator=hover]:bg-primary/60',
        className,
      )}
      {...props}
    >
      {withHandle && (
        <span className="-translate-1/2 absolute top-1/2 left-1/2 h-1 in-aria-[orientation=vertical]:h-8 in-aria-[orientation=vertical]:w-1 w-8 rounded-full bg-input" />
      )}
    </Separator>
  )
}
