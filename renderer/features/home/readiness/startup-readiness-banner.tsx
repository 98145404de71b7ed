/*
 * Shows a strip that suggests one next step: granting missing permissions or, when none is
 * missing, running the benchmark. The readiness hook decides whether the strip appears and which
 * step it names. The component turns that answer into an icon, colours, texts and a click handler,
 * and holds no state of its own.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { PERMISSION_DEBUG_SOURCE } from '@renderer/services/permissions'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { ChevronRight, Gauge, ShieldAlert } from 'lucide-react'
import { useStartupReadiness } from './use-startup-readiness'

const texts = I18nKey.welcome.onboarding.banner

export function StartupReadinessBanner({ autoOpenPermissionGuide = false }) {
  const t = useI18n()
  const source = PERMISSION_DEBUG_SOURCE.startupReadinessHomeBanner
  const readiness = useStartupReadiness({ source, autoOpenPermissionGuide })
  // Nothing is drawn while the permissions are being read or once there is nothing left to
  // suggest. The hooks are called above this return, so their order stays the same from render to
  // render.
  if (!readiness.shouldShowHomeBanner) return null
  // Two looks are enough for three entries, because 'ready' has already returned above. The texts
  // are still translation keys here: title and description go through t below, while the action is
  // handed to the button as a key.
  const form =
    readiness.recommendedEntry === 'permissions'
      ? {
          icon: <ShieldAlert size={20} className="text-warning" />,
          className: 'bg-warning/10',
          title: texts.permissionsTitle,
          description: texts.permissionsDescription,
          action: texts.permissionsAction,
          onAction: readiness.openPermissionGuide,
        }
      : {
          icon: <Gauge size={20} className="text-primary" />,
          className: 'bg-primary/5',
          title: texts.benchmarkTitle,
          description: texts.benchmarkDescription,
          action: texts.benchmarkAction,
          onAction: readiness.openPerformanceBenchmark,
        }
  return (
    <div role="status" className={cn('flex shrink-0 items-center gap-3 border-b px-5 py-2.5', form.className)}>
      {form.icon}
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2 font-medium">
          {t(form.title)}
          <Badge variant="outline" className="bg-background">
            {t(texts.badge)}
          </Badge>
        </div>
        <p className="text-muted-foreground text-xs">{t(form.description)}</p>
      </div>
      <QmButton
        size="sm"
        variant="outline"
        label={form.action}
        rightSection={<ChevronRight size={14} />}
        onClick={form.onAction}
      />
    </div>
  )
}
