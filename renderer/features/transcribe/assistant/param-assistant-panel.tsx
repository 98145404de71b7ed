/*
 * Lets the user describe a recording, asks the assistant for a patch, and shows it for approval.
 * The panel holds the text, the progress, the error and the last result, while the parameter
 * values stay with its owner and arrive as props. A click on generate sends those props and the
 * description to askAssistant, and the result goes to Proposal. From there the patch reaches the
 * owner through onApplyPatch, and the values that come back decide whether it counts as applied.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { StatusButton } from '@renderer/components/button/status-button'
import { Separator } from '@renderer/components/display/separator'
import { QmTextarea } from '@renderer/components/input/textarea'
import { useI18n } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { deepEqual } from '@shared/utils/deep-equal'
import { Bot, Sparkles } from 'lucide-react'
import { useState } from 'react'
import { type ParamPatch, previewOf, rulesOf } from './patch-rules'
import { type AssistantInput, type AssistantResult, askAssistant } from './request'
import { withPatch } from './with-patch'

const texts = I18nKey.transcription.assistant

export interface ParamAssistantPanelProps extends Omit<AssistantInput, 'description'> {
  /**
   * Gets only the proposed keys, not a full set of values. A group may be partly filled, as in `{
   * strategy: { bestOf: 2 } }`.
   */
  onApplyPatch: (patch: ParamPatch) => void
}

interface ProposalProps extends ParamAssistantPanelProps {
  result: AssistantResult
}

/**
 * Renders from the same rules that limited the patch, so labels and values match what would be
 * applied.
 */
function Proposal({ result, mode, maxThreads, currentValues, onApplyPatch }: ProposalProps) {
  const t = useI18n()
  const { patch, droppedKeys, reason } = result
  // Derived on each render instead of remembered. If threads is 2 and the patch says 4, merging
  // changes something and the button is enabled; once the owner holds 4, the merge changes
  // nothing. A later edit back to 2 makes the proposal applicable again.
  const isApplied = deepEqual(withPatch(currentValues, patch), currentValues)
  return (
    <>
      {reason && (
        <p className="flex gap-1.5 text-muted-foreground text-xs">
          <Sparkles size={14} className="mt-px shrink-0" />
          {reason}
        </p>
      )}
      <dl className="min-h-0 space-y-1.5 overflow-y-auto text-xs">
        {previewOf(rulesOf(mode, maxThreads), patch).map(({ option, label, value }) => (
          <div key={option} className="flex justify-between gap-3">
            <dt>{t(label)}:</dt>
            <dd className="wrap-anywhere text-right font-medium tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
      {droppedKeys.length > 0 && (
        <p className="text-muted-foreground text-xs">{t(texts.ignoredKeys, { keys: droppedKeys.join(', ') })}</p>
      )}
      <div className="flex items-center justify-between gap-2 text-xs">
        <span className={isApplied ? 'text-success' : 'text-muted-foreground'}>
          {t(isApplied ? texts.applied : texts.notApplied)}
        </span>
        <StatusButton size="sm" label={texts.apply} disabled={isApplied} onClick={() => onApplyPatch(patch)} />
      </div>
    </>
  )
}

/** Proposes parameters for a recording that the user describes. Nothing changes until the proposal is applied. */
export function ParamAssistantPanel(props: ParamAssistantPanelProps) {
  const t = useI18n()
  const [description, setDescription] = useState('')
  const [isGenerating, setIsGenerating] = useState(false)
  const [errorMessage, setErrorMessage] = useState<string>()
  // Kept while a new request runs and when it fails, so the earlier proposal stays visible until
  // another one replaces it.
  const [result, setResult] = useState<AssistantResult>()

  async function generate(): Promise<void> {
    setIsGenerating(true)
    setErrorMessage(undefined)
    try {
      // The request uses the props of the render in which the button was clicked. Edits made
      // during the wait are not in it, but Proposal compares the answer with the newest values.
      setResult(await askAssistant({ ...props, description }))
    } catch (error) {
      // askAssistant throws errors whose message is a translation key, which is why the message
      // goes through t when it is shown.
      setErrorMessage(tryGetErrorMessage(error))
    }
    // Reached after success and failure alike, because the catch above does not throw again.
    // Otherwise the text field would stay disabled.
    setIsGenerating(false)
  }

  return (
    <aside aria-label={t(texts.title)} className="flex min-h-0 flex-col gap-3 rounded-lg bg-accent/30 p-4">
      <header>
        <h3 className="flex items-center gap-1.5 font-semibold text-sm">
          <Bot size={16} />
          {t(texts.title)}
        </h3>
        <p className="text-muted-foreground text-xs">{t(texts.desc)}</p>
      </header>
      <QmTextarea
        hideLabel
        label={texts.placeholder}
        placeholder={texts.placeholder}
        value={description}
        disabled={isGenerating}
        onChange={setDescription}
      />
      <QmButton
        size="sm"
        variant="outline"
        label={isGenerating ? texts.generating : texts.generate}
        loading={isGenerating}
        disabled={!description.trim()}
        onClick={generate}
      />
      {errorMessage && (
        <p role="alert" className="wrap-anywhere rounded-md bg-destructive/10 p-2 text-destructive text-xs">
          {t(errorMessage)}
        </p>
      )}
      <Separator />
      <div className="flex justify-between gap-2 text-xs">
        <h4 className="font-semibold">{t(texts.preview)}</h4>
        {result && (
          <span className="text-muted-foreground">{t(texts.provider, { provider: t(result.providerName) })}</span>
        )}
      </div>
      {result ? (
        <Proposal {...props} result={result} />
      ) : (
        <p className="text-muted-foreground text-xs">{t(texts.nothingYet)}</p>
      )}
    </aside>
  )
}
