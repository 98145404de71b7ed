/** Elsewhere a backslash is a letter like any other. */
const isWindowsPath = (path: string) => /^(?:[a-z]:|\\\\)/i.test(path)

export const withForwardSlashes = (path: string) => (isWindowsPath(path) ? path.replaceAll('\\', '/') : path)
