export const ANALYTICS_SURFACE = { APP_DESKTOP: 'app_desktop' } as const

export type AnalyticsParams = Record<string, string | number | boolean | null | undefined>

/** What a window hands to the main process, which alone sends it on. */
export interface AnalyticsEvent {
  event: string
  params?: AnalyticsParams
  surface?: string
}
