/**
 * A text as a search compares it: without letter case, and with "ü" as one character. A Mac writes two into file names.
 * The Turkish "İ" and "ı" count as "i": the one would become two characters, the other has "I" as its capital.
 */
export const searchable = (text: string) =>
  text
    .normalize()
    .toLowerCase()
    .replace(/i\u0307|ı/g, 'i')
