/*
 * Draws the application menu from items that the main process supplies, and sends the id of a
 * chosen entry back there to be carried out. The items are fetched at mounting and again at each
 * `MenuStateUpdate`. The rest is about focus: a listener on the document remembers the element
 * that lost the focus to the menu, and a choice gives it back before the command runs. If the menu
 * closes without a choice, its own rule for the focus applies, unless the focus has already moved
 * on.
 */
import { Menubar } from '@base-ui/react/menubar'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuTrigger,
} from '@renderer/components/overlay/dropdown-menu'
import { hasFocusMovedOn } from '@renderer/components/overlay/final-focus'
import { nameKeys } from '@renderer/components/text/key-names'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { DrawnMenuItem } from '@shared/types/drawn-menu'
import { IpcMainSendType } from '@shared/types/ipc'
import { useCallback, useEffect, useRef, useState } from 'react'

function useDrawnMenu(): DrawnMenuItem[] {
  const [menus, setMenus] = useState<DrawnMenuItem[]>([])
  // A failed request is ignored, and the items of the last successful one stay; before the first
  // success there are none, and no menu is drawn. `void` matters for the effect: React would take
  // a returned value for a cleanup function.
  const load = useCallback(() => void ipcAction.app.getApplicationMenu().then(setMenus, () => {}), [])
  useEffect(load, [load])
  useListenIPC(IpcMainSendType.MenuStateUpdate, load)
  return menus
}

/**
 * Both roles are needed: the titles lie in the menubar, while an opened list has a role of its own
 * and need not be inside the bar. `closest` also matches the element itself.
 */
const isInMenu = (target: EventTarget | null) =>
  target instanceof Element && Boolean(target.closest('[role="menubar"], [role="menu"]'))

/** The element that lost the focus to the menu. Cut, Copy and Paste are meant for it. */
function useInterruptedElement() {
  const element = useRef<HTMLElement | null>(null)
  useEffect(() => {
    function remember({ target, relatedTarget }: FocusEvent) {
      // Focus that moves on from the menu or from a focus guard must not overwrite the memory.
      // From a text field to a title and on to an entry, the first step stores the field and the
      // second is ignored here.
      if (isInMenu(target) || (target instanceof Element && target.matches('[data-base-ui-focus-guard]'))) return
      // Leaving an element for anything but the menu clears the memory, so that no choice can send
      // the focus back to a field the user has already left.
      element.current = target instanceof HTMLElement && isInMenu(relatedTarget) ? target : null
    }
    document.addEventListener('focusout', remember)
    return () => document.removeEventListener('focusout', remember)
  }, [])
  return element
}

/** The application menu, on desktops that show none for a window without a frame. */
export function ApplicationMenu() {
  const t = useI18n()
  const menus = useDrawnMenu()
  const interrupted = useInterruptedElement()
  // A ref and not state: `finalFocus` must see the change at once, and nothing drawn depends on
  // it.
  const wasEntryChosen = useRef(false)

  function run(id: string) {
    wasEntryChosen.current = true
    // Only after the click, at whose end the entry takes the focus once more.
    setTimeout(() => {
      // The focus has to be back before the entry runs, or Paste would miss its field. With
      // nothing remembered, it is left where it is.
      interrupted.current?.focus()
      ipcAction.app.runMenuItem(id).catch(() => sendError(I18nKey.error.somethingWentWrong))
    })
  }

  if (menus.length === 0) return null
  return (
    <Menubar aria-label={t(I18nKey.app.menu)} data-no-dragable className="-ml-2 flex">
      {menus.map((menu) => (
        <DropdownMenu
          key={menu.id}
          onOpenChange={(isOpen) => {
            // Reset at opening and not at closing, since `finalFocus` still needs the value while
            // the menu closes.
            if (isOpen) wasEntryChosen.current = false
          }}
        >
          <DropdownMenuTrigger className="qm-motion-highlight -outline-offset-2 h-7 rounded-md px-2.5 text-[13px] text-secondary-foreground hover:bg-accent data-popup-open:bg-accent">
            {menu.label}
          </DropdownMenuTrigger>
          {/* After a choice the focus is the field's, or that of the dialog which the entry opens. */}
          <DropdownMenuContent
            align="start"
            className="min-w-52"
            finalFocus={() => !wasEntryChosen.current && !hasFocusMovedOn()}
          >
            {menu.submenu?.map(({ id, type, label, enabled, shortcut }) =>
              type === 'separator' ? (
                <DropdownMenuSeparator key={id} />
              ) : (
                <DropdownMenuItem key={id} disabled={!enabled} onClick={() => run(id)}>
                  {label}
                  {shortcut && (
                    <DropdownMenuShortcut className="tracking-normal">{nameKeys(t, shortcut)}</DropdownMenuShortcut>
                  )}
                </DropdownMenuItem>
              ),
            )}
          </DropdownMenuContent>
        </DropdownMenu>
      ))}
    </Menubar>
  )
}
