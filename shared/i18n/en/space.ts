/**
 * Texts for changing between spaces; the keys say `workspace`, but users read 'Space'.
 */
export const space = {
  messages: {
    switchFailed: 'The space could not be changed. Please try again.',
  },
  workspace: 'Space',
  defaultWorkspace: 'Default space',
}
