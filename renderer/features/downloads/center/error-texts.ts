import type { Translate } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { detectNetworkErrorKind } from '@shared/utils/network-error'

interface Failure {
  /** A translation key or a plain text. */
  message: string
  details?: string
  httpStatus?: number
}

export function translateErrorMessage(t: Translate, { message, details }: Failure) {
  const looksLikeKey = message.includes('.') && !message.includes(' ')
  const text = looksLikeKey ? t(message) : message
  return { message: text, details, isTranslated: text !== message }
}

/** Technical details are added only where they help: for network trouble, and for errors that have no text of ours. */
export function formatDetailedErrorMessage(t: Translate, failure: Failure, { proxyEnabled = false } = {}): string {
  const { message, details, isTranslated } = translateErrorMessage(t, failure)
  const isAboutNetwork =
    /networkerror|refused|proxy|timeout/i.test(failure.message) || Boolean(detectNetworkErrorKind(details))
  const showsDiagnostics = !isTranslated || isAboutNetwork
  const { errorDetails, errorSolutions } = I18nKey.linkTranscription

  let text = message
  if (showsDiagnostics && details) text += `\n\n${t(errorDetails.technicalDetails)}: ${details}`
  if (showsDiagnostics && failure.httpStatus) text += `\nHTTP Status: ${failure.httpStatus}`
  if (proxyEnabled && isAboutNetwork) text += `\n\n${t(errorSolutions.checkProxy)}`
  return text
}
