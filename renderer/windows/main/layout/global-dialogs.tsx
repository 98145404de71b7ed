/** The dialogs that any page, menu or event can open. Each shows while its flag is set in a store. */
export function GlobalDialogs() {
  return <></>
}
