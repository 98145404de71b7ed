/*
 * French relative times for Day.js, which puts the number in %d and the finished phrase in %s.
 */
import type { Translated } from '../locale-module'

/**
 * Five minutes ago takes mm, giving "5 minutes", then past, giving "il y a 5 minutes". Case
 * matters: m is a minute, M a month.
 */
export const dayjs: Translated<'dayjs'> = {
  relativeTime: {
    future: 'dans %s',
    past: 'il y a %s',
    s: 'à l’instant',
    m: 'une minute',
    mm: '%d minutes',
    h: 'une heure',
    hh: '%d heures',
    d: 'un jour',
    dd: '%d jours',
    M: 'un mois',
    MM: '%d mois',
    y: 'un an',
    yy: '%d ans',
  },
}
