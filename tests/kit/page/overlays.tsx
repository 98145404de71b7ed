/*
 * Renders the shelf of things that open above the page: a modal, questions, notifications and
 * menus. Most of them report back through one answer state, which the dashed box displays, so the
 * outcome of an interaction can be read from the page. That box is also the trigger of the context
 * menu, whose one item sets the answer to cleared.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { usePrompt } from '@renderer/components/dialog/prompt-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from '@renderer/components/overlay/context-menu'
import { type MenuOption, QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { sendError, sendLoading, sendSuccess } from '@renderer/utils/notification'
import { Copy, Ellipsis, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { Row, Shelf } from './shelf'

/**
 * Holds both kinds of entry, a group with items and a single option. The menu's onClick is
 * setAnswer itself, so whatever it passes becomes the answer.
 */
const MENU: MenuOption[] = [
  {
    group: 'common.edit',
    items: [
      { value: 'rename', label: 'common.rename', icon: Pencil },
      { value: 'copy', label: 'common.copy', icon: Copy, disabled: true },
    ],
  },
  { value: 'delete', label: 'common.delete', icon: Trash2 },
]

/**
 * Used by the Question button and again by the modal's onConfirm, which puts a question on top of
 * an open modal. The const assertion keeps the variant a literal instead of widening it to string.
 */
const QUESTION = {
  title: 'sample.question',
  body: 'sample.consequence',
  actionButton: 'common.delete',
  actionButtonVariant: 'destructive',
} as const

const SMALL = { size: 'sm', variant: 'outline' } as const

export function Overlays() {
  const t = useI18n()
  const prompt = usePrompt()
  const [isOpen, setIsOpen] = useState(false)
  // Goes from 1 to 100 to make the modal's text far longer while it is open. Nothing sets it back,
  // so the long text is still there when the modal is reopened.
  const [paragraphs, setParagraphs] = useState(1)
  // May be a boolean as well as a string, so it is passed through String() for display; React
  // would render nothing for a bare true or false.
  const [answer, setAnswer] = useState<string | boolean>('nothing yet')

  // Sends a loading and an error notification together. The error has autoClose off and offers a
  // retry, which is recorded as the answer.
  function toast() {
    sendLoading('notification.runModel.start')
    sendError('error.pleaseTryAgain', {
      autoClose: false,
      action: { label: t('common.retry'), onClick: () => setAnswer('retry') },
    })
  }

  return (
    <Shelf name="Overlays">
      <Row>
        <QmButton {...SMALL} label="Modal" onClick={() => setIsOpen(true)} />
        <QmButton {...SMALL} label="Question" onClick={async () => setAnswer(await showConfirm(QUESTION))} />
        <QmButton
          {...SMALL}
          label="Line"
          onClick={async () => setAnswer(await prompt({ title: 'common.rename', defaultValue: 'Team meeting' }))}
        />
        <QmButton {...SMALL} label="Toasts" onClick={toast} />
        <QmButton
          {...SMALL}
          label="HUD"
          onClick={() => sendSuccess('success.copySuccess', { variant: 'hud', autoClose: false })}
        />
        <QmDropdownMenu title="common.more" icon={<Ellipsis size={16} />} options={MENU} onClick={setAnswer} />
      </Row>
      <ContextMenu>
        <ContextMenuTrigger className="rounded-lg border border-dashed p-3 text-muted-foreground text-xs">
          Last answer: <output>{String(answer)}</output>
        </ContextMenuTrigger>
        <ContextMenuContent>
          <ContextMenuItem onClick={() => setAnswer('cleared')}>{t('common.clear')}</ContextMenuItem>
        </ContextMenuContent>
      </ContextMenu>
      <QmModal
        opened={isOpen}
        onClose={() => setIsOpen(false)}
        onConfirm={() => showConfirm(QUESTION)}
        size="lg"
        title="sample.advanced"
        desc="sample.help"
        scrollMode="content-fit"
        withFooter
      >
        <div className="space-y-3">
          <QmSelect label="sample.model" data={[{ value: 'tiny', label: 'Tiny' }]} />
          <p>{t('sample.consequence').repeat(paragraphs)}</p>
          <QmButton {...SMALL} label="common.more" onClick={() => setParagraphs(100)} />
        </div>
      </QmModal>
    </Shelf>
  )
}
