import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { ErrorBoundary } from '@renderer/components/layout/error-boundary'
import { useI18n } from '@renderer/components/text/use-i18n'
import { OBS_LOGGER } from '@renderer/services/log'
import { I18nKey } from '@shared/i18n/keys'
import { serializeErrorForLog } from '@shared/log/errors'
import { TriangleAlert } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import type { SettingMenu } from './setting-menus'

function SettingPanelLoading() {
  const t = useI18n()
  return (
    <div role="status" aria-label={t(I18nKey.common.inLoading)} className="grid h-[60vh] place-items-center">
      <LoadingSpinner className="text-muted-foreground" />
    </div>
  )
}

function LoadedPanel({ loader }: Pick<SettingMenu, 'loader'>) {
  // Chosen once for each showing: a lazy component remembers a failed load, and changing over to the cached one
  // later would start the panel anew under the user's hands.
  const [Panel] = useState(() => loader.getCached()?.default ?? lazy(loader))
  return (
    <Suspense fallback={<SettingPanelLoading />}>
      <Panel />
    </Suspense>
  )
}

/** A panel that cannot be loaded or drawn leaves the dialog, and the work behind it, alone. */
export function SettingPanel({ menu }: { menu: SettingMenu }) {
  const t = useI18n()
  const [attempt, setAttempt] = useState(0)
  return (
    <ErrorBoundary
      key={attempt}
      onError={(error) =>
        OBS_LOGGER.error({
          event: 'settings.panel',
          message: 'Failed to show a settings panel',
          context: { tab: menu.value },
          extra: { error: serializeErrorForLog(error) },
        })
      }
      fallback={() => (
        <div role="alert">
          <DialogEmptyState
            className="h-[60vh]"
            icon={<TriangleAlert size={28} />}
            title={t(I18nKey.settings.panelFailed)}
            actionLabel={t(I18nKey.common.retry)}
            onAction={() => setAttempt(attempt + 1)}
          />
        </div>
      )}
    >
      <LoadedPanel loader={menu.loader} />
    </ErrorBoundary>
  )
}
