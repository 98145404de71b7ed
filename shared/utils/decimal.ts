let mark = '.'

/** How numbers are written from now on, in this process. */
export function setDecimalLanguage(language: string): void {
  mark = (1.5).toLocaleString(language).charAt(1)
}

/** A number as the user's language writes it. */
export const decimal = (amount: number, digits: number) => amount.toFixed(digits).replace('.', mark)
