/*
 * Renders the button that names the current space in its tooltip and opens the dialog of spaces,
 * whose code is fetched on demand.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useSpaceStore } from '@renderer/store/space.store'
import { I18nKey } from '@shared/i18n/keys'
import { LayoutGrid } from 'lucide-react'
import { lazy, Suspense, useState } from 'react'
import { spaceDisplayName } from './space-name'

/**
 * `lazy` expects a default export, so the named one is wrapped.
 */
const SpacesDialog = lazy(async () => ({ default: (await import('./spaces-dialog')).SpacesDialog }))

/** The rail's button for the spaces. Its dialog loads with the first press. */
export function SpaceSelector() {
  const t = useI18n()
  const current = useSpaceStore(({ actions }) => actions.getCurrentSpace())
  // Undefined until the first press, then true or false. After a close the dialog therefore stays
  // mounted with `opened` false instead of vanishing at once.
  const [opened, setOpened] = useState<boolean>()
  return (
    <>
      <QmTooltipButton
        size="icon"
        variant="ghost"
        side="right"
        aria-label={t(I18nKey.space.selectWorkspace)}
        aria-haspopup="dialog"
        data-testid="workspace-selector-open-button"
        tooltip={current ? spaceDisplayName(current, t) : I18nKey.space.selectWorkspace}
        className="size-10 rounded-lg text-muted-foreground"
        leftSection={<LayoutGrid size={20} />}
        onClick={() => setOpened(true)}
      />
      <Suspense>{opened !== undefined && <SpacesDialog opened={opened} onClose={() => setOpened(false)} />}</Suspense>
    </>
  )
}
