/** "window:1234:0" becomes "window:1234", which is how the capture engine calls the same window. */
export function normalizeCaptureEngineSourceId(displayMediaId: string | undefined): string {
  if (!displayMediaId) throw new Error('Capture-engine recording source is not selected')
  const [kind, id] = displayMediaId.split(':')
  if (!kind || !id) throw new Error(`Invalid display media id: ${displayMediaId}`)
  return kind === 'window' || kind === 'screen' ? `${kind}:${id}` : displayMediaId
}
