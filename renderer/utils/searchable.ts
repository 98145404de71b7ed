/** A text as a search compares it: without letter case, and with "ü" as one character. A Mac writes two into file names. */
export const searchable = (text: string) => text.normalize().toLowerCase()
