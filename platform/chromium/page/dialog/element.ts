/*
 * Types the dialog's requests, so that a name fixes its arguments and answer, and builds DOM nodes
 * in one call.
 */
import type { DialogRequests } from '../../dialogs/requests'

export type Ask = <Name extends keyof DialogRequests>(
  name: Name,
  ...args: Parameters<DialogRequests[Name]>
) => Promise<ReturnType<DialogRequests[Name]>>

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  properties: Partial<HTMLElementTagNameMap[Tag]>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const made = Object.assign(document.createElement(tag), properties)
  // Strings become text nodes, so markup in them is shown, not parsed.
  made.append(...children)
  return made
}
