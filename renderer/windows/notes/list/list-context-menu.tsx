/*
 * Hands its child back unchanged, with no element around it.
 */
import type { LightMedia } from '@shared/types/records'
import type { ReactElement } from 'react'

export function ListContextMenu({ children }: { media: LightMedia; children: ReactElement }) {
  return children
}
