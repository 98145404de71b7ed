/** With its three numbers and the name of a pre-release. */
export const VERSION = /^(\d+)\.(\d+)\.(\d+)(?:-([\w.-]+))?$/
