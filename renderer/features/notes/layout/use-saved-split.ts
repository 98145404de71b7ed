import { useDefaultLayout } from 'react-resizable-panels'

/** Properties for a panel group that keep the sizes which the user dragged, also over a restart. */
export function useSavedSplit(id: string, panelIds: string[]) {
  const { defaultLayout, onLayoutChanged } = useDefaultLayout({ id, panelIds, onlySaveAfterUserInteractions: true })
  return { defaultLayout, onLayoutChanged }
}
