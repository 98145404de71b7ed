/*
 * Spanish relative-time phrases in the key layout of the Day.js library, where a doubled key such
 * as hh is the plural of h.
 */
import type { Translated } from '../locale-module'

/**
 * Two patterns work together: for three hours ago, hh turns %d into "3 horas", then past puts that
 * phrase in place of %s and gives "hace 3 horas". Singular forms spell the number out and need no
 * %d. An importer that also uses the library's own dayjs needs an alias for one of them.
 */
export const dayjs: Translated<'dayjs'> = {
  relativeTime: {
    future: 'dentro de %s',
    past: 'hace %s',
    s: 'ahora mismo',
    m: 'un minuto',
    mm: '%d minutos',
    h: 'una hora',
    hh: '%d horas',
    d: 'un día',
    dd: '%d días',
    M: 'un mes',
    MM: '%d meses',
    y: 'un año',
    yy: '%d años',
  },
}
