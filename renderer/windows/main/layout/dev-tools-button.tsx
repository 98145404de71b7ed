/*
 * Draws the button that opens the developer tools dialog and holds its open state, which the
 * dialog can change through onOpenChange.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { I18nKey } from '@shared/i18n/keys'
import { Bug } from 'lucide-react'
import { lazy, useState } from 'react'
import { OnceOpened } from './once-opened'

/**
 * Fetched when React first renders the dialog. The module exports it by name, while lazy expects a
 * default export, hence the mapping.
 */
const DevToolsModal = lazy(async () => ({
  default: (await import('@renderer/features/devtools/dev-tools-modal')).DevToolsModal,
}))

export function DevToolsButton() {
  const [opened, setOpened] = useState(false)
  return (
    <>
      <QmTooltipButton
        size="icon"
        variant="ghost"
        side="right"
        tooltip={I18nKey.devTools.open}
        className="size-10 rounded-lg text-muted-foreground"
        leftSection={<Bug size={20} />}
        onClick={() => setOpened(true)}
      />
      <OnceOpened opened={opened}>
        <DevToolsModal open={opened} onOpenChange={setOpened} />
      </OnceOpened>
    </>
  )
}
