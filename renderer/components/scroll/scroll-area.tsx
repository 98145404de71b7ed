/*
 * Puts the kit's scroll bar on Base UI's scroll area, in two forms that share the viewport
 * styling. `ScrollArea` wraps ordinary content, while `CustomScroller` has the shape a virtualised
 * list expects of its scrolling element. In both, the root clips, the viewport scrolls and
 * `ScrollBar` lies beside it. `ScrollBar` chooses its visibility classes by mode.
 */
import { ScrollArea as Primitive } from '@base-ui/react/scroll-area'
import { cn } from '@renderer/utils/cn'
import type { ComponentProps, Ref } from 'react'
import type { Styled } from '../styled'

/** When the bar shows. Whatever the mode, it shows under the pointer, so that it can be grabbed. */
const VISIBILITY = {
  scroll:
    'opacity-0 delay-[600ms,0s,0s] hover:opacity-100 hover:delay-0 data-scrolling:opacity-100 data-scrolling:delay-0',
  hover: 'opacity-0 data-hovering:opacity-100 data-scrolling:opacity-100',
  auto: '',
  always: '',
}

export type ScrollAreaType = keyof typeof VISIBILITY

interface ScrollBarProps extends Styled<Primitive.Scrollbar.Props> {
  /** Grows under the pointer. */
  hoverBarBig?: boolean
  type?: ScrollAreaType
}

export function ScrollBar({
  orientation = 'vertical',
  hoverBarBig,
  type = 'scroll',
  className,
  ...props
}: ScrollBarProps) {
  // `auto` and `always` share the same empty classes; what sets them apart is `keepMounted`, which
  // keeps the bar in place even when there is nothing to scroll. In `scroll` mode the three delays
  // match the three transitioned properties: fading out waits 600 ms, while width and height react
  // at once.
  const isVertical = orientation === 'vertical'
  return (
    <Primitive.Scrollbar
      orientation={orientation}
      keepMounted={type === 'always'}
      className={cn(
        'z-10 flex touch-none select-none border-transparent p-px transition-[opacity,width,height] duration-150 ease-out',
        isVertical ? 'w-2 border-l' : 'h-2 flex-col border-t',
        hoverBarBig && (isVertical ? 'hover:w-3' : 'hover:h-3'),
        VISIBILITY[type],
        className,
      )}
      {...props}
    >
      <Primitive.Thumb className="qm-motion-highlight flex-1 rounded-full bg-control/50 hover:bg-control/80" />
    </Primitive.Scrollbar>
  )
}

/**
 * The root cuts off whatever overflows, so the focus outline is drawn inside the edge. `min-h-0`
 * lets the viewport shrink below its content's height, without which it would grow and not scroll.
 */
const VIEWPORT = '-outline-offset-2 min-h-0 w-full grow rounded-[inherit]'

export interface ScrollAreaProps extends Styled<Primitive.Root.Props>, Pick<ScrollBarProps, 'hoverBarBig' | 'type'> {
  /** The element that scrolls. */
  viewportRef?: Ref<HTMLDivElement>
  viewportProps?: Styled<Primitive.Viewport.Props> & { 'data-testid'?: string }
}

/** Give it a height, a maximum height or a share of a flex column. */
export function ScrollArea(props: ScrollAreaProps) {
  // `onScroll` is taken out of the root's props because the viewport is what scrolls.
  // `viewportProps` is spread after it, so an `onScroll` given there replaces this one, while the
  // class names of both are merged.
  const { className, children, viewportRef, viewportProps, hoverBarBig, type, onScroll, ...root } = props
  return (
    <Primitive.Root className={cn('relative flex min-h-0 flex-col overflow-hidden', className)} {...root}>
      <Primitive.Viewport
        ref={viewportRef}
        onScroll={onScroll}
        {...viewportProps}
        className={cn(VIEWPORT, viewportProps?.className)}
      >
        <Primitive.Content className="min-h-full" style={{ minWidth: 0 }}>
          {children}
        </Primitive.Content>
      </Primitive.Viewport>
      <ScrollBar hoverBarBig={hoverBarBig} type={type} />
      <Primitive.Corner />
    </Primitive.Root>
  )
}

/** The scrolling element of a virtualised list, with the kit's bar. */
export function CustomScroller({ context, className, ...props }: ComponentProps<'div'> & { context?: unknown }) {
  // `context` is taken out of the props so that it doesn't end up on a DOM element. Setting
  // `outline` to undefined removes an inline outline passed in by the list, which would otherwise
  // override the focus outline from the style sheet.
  return (
    <Primitive.Root className="size-full overflow-hidden">
      <Primitive.Viewport
        {...props}
        style={{ ...props.style, outline: undefined }}
        className={cn(VIEWPORT, className)}
      />
      <ScrollBar hoverBarBig />
      <Primitive.Corner />
    </Primitive.Root>
  )
}
