/*
 * Splits an answer into its reasoning and its text and draws both as Markdown, the reasoning in a
 * section that folds. It serves stored answers as well as the one that is coming in.
 */
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@renderer/components/layout/collapsible'
import { Markdown } from '@renderer/components/text/markdown'
import { useI18n } from '@renderer/components/text/use-i18n'
import { parseAiResponse } from '@shared/ai/reasoning'
import { I18nKey } from '@shared/i18n/keys'
import { Brain, Minus, Plus } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'

interface RenderAiOutputProps {
  content: string
  /** While the answer is on its way its reasoning is open. */
  isOutputting?: boolean
}

/** An answer, with the way to it folded away. */
export function RenderAiOutput({ content, isOutputting = false }: RenderAiOutputProps) {
  const t = useI18n()
  // Only the first value counts; after that the user decides. The stored answer is drawn by
  // another component, so it is mounted anew and starts folded.
  const [isOpen, setIsOpen] = useState(isOutputting)
  // A text that grows fast may be drawn in larger steps.
  const shown = useDeferredValue(content)
  // Parsing depends on the deferred text alone. Folding, or a render that still has the previous
  // text, does not parse again.
  const { reasoning, text } = useMemo(() => parseAiResponse(shown), [shown])
  const Mark = isOpen ? Minus : Plus
  // Either part may be absent, and an answer without reasoning gets no fold at all.
  return (
    <div className="space-y-2">
      {reasoning && (
        <Collapsible open={isOpen} onOpenChange={setIsOpen}>
          <CollapsibleTrigger className="qm-motion-highlight flex w-full items-center gap-1.5 rounded-md px-2 py-1 text-muted-foreground text-xs hover:bg-accent">
            <Brain size={14} />
            <span className="flex-1 text-left">{t(I18nKey.aiChat.reasoningDetail)}</span>
            <Mark size={14} />
          </CollapsibleTrigger>
          <CollapsibleContent>
            <div className="mt-1 border-primary/40 border-l-2 pl-3 text-muted-foreground text-xs">
              <Markdown hasSoftBreaks>{reasoning.content}</Markdown>
            </div>
          </CollapsibleContent>
        </Collapsible>
      )}
      {text?.content && <Markdown hasSoftBreaks>{text.content}</Markdown>}
    </div>
  )
}
