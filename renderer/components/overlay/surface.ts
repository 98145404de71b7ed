/** What menus, lists and popovers have in common. */
export const SURFACE = 'qm-motion-surface rounded-lg border bg-popover text-popover-foreground shadow-md outline-none'

/** One row of a menu or list. */
export const SURFACE_ROW =
  'relative flex w-full cursor-default select-none items-center gap-2 rounded-sm px-2 py-1.5 text-sm outline-none data-disabled:pointer-events-none data-highlighted:bg-accent data-highlighted:text-accent-foreground data-highlighted:forced-colors:outline-solid'

export const SURFACE_SEPARATOR = '-mx-1 my-1 h-px bg-border'

/** How far popups stay from the window's edges, in pixels. */
export const EDGE_DISTANCE = 12
