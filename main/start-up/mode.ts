/** Automation mode: no crash reporter, tray or menu, and none of the heavy steps. */
export const isE2EMode = process.env.QM_E2E === '1'

/** Leaves out the unpacking of programs, the permissions and the local server. */
export const skipHeavyInit = isE2EMode || process.env.QM_SKIP_HEAVY_INIT === '1'
