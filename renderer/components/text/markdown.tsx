import { cn } from '@renderer/utils/cn'
import { type ComponentProps, lazy, memo, Suspense, useEffect, useMemo, useReducer, useState } from 'react'
import type { Components } from 'react-markdown'
import { ErrorBoundary } from '../layout/error-boundary'
import { remarkCjkEmphasis } from './cjk-emphasis'
import { isDrawable } from './drawable'
import { loadGrammars, rehypeCode } from './markdown-code'
import { loadMathMarkdownRuntime, type MathStages, normalizeMath } from './markdown-math'
import { remarkBreaks, remarkHtmlBreaks } from './soft-breaks'

type RendererProps = ComponentProps<typeof import('react-markdown').default>

/** The renderer arrives with the first text that is drawn. Raw HTML stays text. */
const Renderer = lazy(async () => {
  const [{ default: ReactMarkdown }, { default: gfm }] = await Promise.all([
    import('react-markdown'),
    import('remark-gfm'),
  ])
  return {
    default: ({ remarkPlugins, ...props }: RendererProps) => (
      <ReactMarkdown remarkPlugins={[gfm, ...(remarkPlugins ?? [])]} {...props} />
    ),
  }
})

/** A new window's address opens in the system's browser. */
const external = { target: '_blank', rel: 'noopener noreferrer' }

const COMPONENTS: Components = {
  a: ({ node, ...props }) => <a {...props} {...external} />,
  // Pages load nothing from elsewhere, so a picture is offered where the user can open it.
  img: ({ src, alt }) => (
    <a href={String(src)} {...external}>
      {alt || String(src)}
    </a>
  ),
  table: ({ node, ...props }) => (
    <div className="my-2 overflow-x-auto">
      <table {...props} />
    </div>
  ),
}

/** None until the text needs them and they are loaded. Without them a formula shows as it was written. */
function useMathStages(isNeeded: boolean): MathStages | undefined {
  const [stages, setStages] = useState<MathStages>()
  useEffect(() => {
    if (isNeeded) loadMathMarkdownRuntime().then(setStages, () => {})
  }, [isNeeded])
  return isNeeded ? stages : undefined
}

/** Draws again when the grammars of the text's code have come. */
function useGrammars(text: string): void {
  const [, drawAgain] = useReducer((count: number) => count + 1, 0)
  useEffect(() => void loadGrammars(text)?.then(drawAgain), [text])
}

interface MarkdownProps {
  children: string
  className?: string
  /** Single line breaks are shown. */
  hasSoftBreaks?: boolean
}

function Drawn({ children, hasSoftBreaks }: MarkdownProps) {
  const text = useMemo(() => normalizeMath(children), [children])
  const math = useMathStages(text.includes('$$'))
  useGrammars(children)
  return (
    <Renderer
      components={COMPONENTS}
      remarkPlugins={[
        remarkCjkEmphasis,
        remarkHtmlBreaks,
        ...(hasSoftBreaks ? [remarkBreaks] : []),
        ...(math ? [math.remark] : []),
      ]}
      rehypePlugins={[rehypeCode, ...(math ? [math.rehype] : [])]}
    >
      {math ? text : children}
    </Renderer>
  )
}

/** What cannot be drawn shows as it was written. */
export const Markdown = memo(function Markdown({ className, ...text }: MarkdownProps) {
  const plain = <p className="whitespace-pre-wrap">{text.children}</p>
  return (
    <div dir="auto" className={cn('qm-markdown select-text', className)}>
      {isDrawable(text.children) ? (
        <ErrorBoundary fallback={() => plain}>
          <Suspense fallback={plain}>
            <Drawn {...text} />
          </Suspense>
        </ErrorBoundary>
      ) : (
        plain
      )}
    </div>
  )
})
