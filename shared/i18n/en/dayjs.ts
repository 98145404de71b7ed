/**
 * Gives the English wording of relative times in the form that Day.js expects of a locale, so the
 * keys are fixed by that library and case matters: `m` is a minute, `M` a month. `%d` takes the
 * number and `%s` the finished phrase: five minutes back, `mm` gives "5 minutes" and `past` makes
 * it "5 minutes ago".
 */
export const dayjs = {
  relativeTime: {
    future: 'in %s',
    past: '%s ago',
    s: 'just now',
    m: 'a minute',
    mm: '%d minutes',
    h: 'an hour',
    hh: '%d hours',
    d: 'a day',
    dd: '%d days',
    M: 'a month',
    MM: '%d months',
    y: 'a year',
    yy: '%d years',
  },
}
