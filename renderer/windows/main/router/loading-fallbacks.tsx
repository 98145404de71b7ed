/*
 * Draws two centred spinners: one fills the height of its parent, the other lays a dark layer over
 * the whole window.
 */
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'

export function OutletLoadingFallback() {
  return (
    <div className="grid h-full place-items-center text-muted-foreground">
      <LoadingSpinner />
    </div>
  )
}

export function SettingPageLoadingFallback() {
  return (
    <div className="fixed inset-0 z-50 grid place-items-center bg-black/40 text-white">
      <LoadingSpinner size={24} />
    </div>
  )
}
