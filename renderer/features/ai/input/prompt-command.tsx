/*
 * Lists the ready prompts in a popover with a search field and hands the text of the picked one to
 * the caller. The prompts arrive from the store already in groups. An item has its name as its
 * value, with its text and its group as further keywords for the search.
 */
import {
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandPopover,
  CommandSeparator,
} from '@renderer/components/picker/command'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useAiChatPromptOptions } from '@renderer/store/ai-prompt.store'
import { I18nKey } from '@shared/i18n/keys'
import { Fragment, useState } from 'react'

const { aiChat } = I18nKey

/** The ready prompts, to choose one by its name or its words. */
export function PromptCommand({ onClick }: { onClick: (content: string) => void }) {
  const t = useI18n()
  const [isOpen, setIsOpen] = useState(false)
  const { aiPromptOptions } = useAiChatPromptOptions()
  return (
    <CommandPopover label={aiChat.chatToolbar.promptLibrary} open={isOpen} onOpenChange={setIsOpen}>
      <CommandInput placeholder={t(aiChat.prompt.typePromptToSearch)} />
      <CommandList className="w-72">
        <CommandEmpty>{t(aiChat.prompt.noPromptResult)}</CommandEmpty>
        {aiPromptOptions.map(({ group, items }) => (
          <Fragment key={group}>
            <CommandGroup heading={group}>
              {items.map(({ id, name, content }) => (
                <CommandItem
                  key={id}
                  value={name}
                  keywords={[content, group]}
                  onSelect={() => {
                    // Only the text is passed on, not the name or the id. In the chat box it
                    // replaces whatever was written there.
                    onClick(content)
                    // The popover is controlled by this state, so a pick has to close it
                    // explicitly.
                    setIsOpen(false)
                  }}
                >
                  <div className="min-w-0">
                    <p className="truncate text-sm">{name}</p>
                    <p className="truncate text-muted-foreground text-xs">{content}</p>
                  </div>
                </CommandItem>
              ))}
            </CommandGroup>
            <CommandSeparator />
          </Fragment>
        ))}
      </CommandList>
    </CommandPopover>
  )
}
