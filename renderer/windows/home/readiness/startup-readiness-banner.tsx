/*
 * Shows a strip on the home page while startup readiness calls for it, with a button that opens
 * the permission guide. The readiness hook decides on both, and the strip only draws the result.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { I18nKey } from '@shared/i18n/keys'
import { ChevronRight, ShieldAlert } from 'lucide-react'
import { useStartupReadiness } from './use-startup-readiness'

const texts = I18nKey.welcome.onboarding.banner

/**
 * The guide opens by itself only where the caller asks for it, as the home page does.
 */
export function StartupReadinessBanner({ autoOpenPermissionGuide = false }) {
  const t = useI18n()
  // Tells the hook which place is asking.
  const source = PERMISSION_DEBUG_SOURCE.startupReadinessHomeBanner
  const { shouldShowHomeBanner, openPermissionGuide } = useStartupReadiness({ source, autoOpenPermissionGuide })
  // Has to stay below the hooks, which React needs in the same order on each render. The readiness
  // hook thus keeps running while the strip is hidden.
  if (!shouldShowHomeBanner) return null
  return (
    <div role="status" className="flex shrink-0 items-center gap-3 border-b bg-warning/10 px-5 py-2.5">
      <ShieldAlert size={20} className="text-warning" />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2 font-medium">
          {t(texts.permissionsTitle)}
          <Badge variant="outline" className="bg-background">
            {t(texts.badge)}
          </Badge>
        </div>
        <p className="text-muted-foreground text-xs">{t(texts.permissionsDescription)}</p>
      </div>
      <QmButton
        size="sm"
        variant="outline"
        label={texts.permissionsAction}
        rightSection={<ChevronRight size={14} />}
        onClick={openPermissionGuide}
      />
    </div>
  )
}
