/**
 * Builds two placeholder pictures, for a screen and for a program, as SVG data URLs over one
 * shared background. The markup is encoded because a bare "#" in a colour would end the URL's
 * data.
 */
const draw = (shapes: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 100"><rect width="160" height="100" fill="#3b4a6b"/>${shapes}</svg>`,
  )}`

/** A Wayland desktop shows no picture of anything before its user has chosen it. */
export const drawnScreen = draw(
  '<rect x="16" y="14" width="84" height="56" rx="4" fill="#f4f5f8"/><rect x="16" y="14" width="84" height="10" rx="4" ' +
    'fill="#aab4cc"/><rect x="62" y="36" width="82" height="48" rx="4" fill="#dfe3ec"/>',
)
/**
 * Bars are centred on y 50: the first, 12 high, starts at x 42 and y 44.
 */
export const drawnProgram = draw(
  [12, 28, 44, 24, 52, 34, 18]
    .map(
      (height, at) =>
        `<rect x="${42 + at * 11}" y="${50 - height / 2}" width="6" height="${height}" rx="3" fill="#dfe3ec"/>`,
    )
    .join(''),
)
