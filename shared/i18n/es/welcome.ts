/*
 * Spanish texts for the welcome page: a banner for first steps, a greeting and the release notes
 * with their section headings.
 */
import type { Translated } from '../locale-module'

/**
 * The banner has two variants told apart by prefix, benchmark and permissions, each with a title,
 * a description and an action. Keys are case-sensitive: panel.whatsNew is a label, whatsnew the
 * group of release note texts.
 */
export const welcome: Translated<'welcome'> = {
  onboarding: {
    banner: {
      badge: 'Primeros pasos',
      benchmarkTitle: 'Encuentra el mejor modelo para este equipo',
      benchmarkDescription: 'Una prueba corta mide este equipo y recomienda un motor y un modelo.',
      benchmarkAction: 'Hacer la prueba',
      permissionsTitle: 'Permitir la grabación',
      permissionsDescription: 'La grabación y la transcripción en tiempo real necesitan el micrófono y la pantalla.',
      permissionsAction: 'Revisar los permisos',
    },
  },
  panel: {
    welcome: 'Te damos la bienvenida a Quillmere',
    whatsNew: 'Novedades',
  },
  whatsnew: {
    empty: 'Esta versión no tiene notas.',
    sections: {
      highlights: 'Lo más destacado',
      features: 'Funciones nuevas',
      fixes: 'Correcciones',
      perf: 'Rendimiento',
      breaking: 'Cambios importantes',
    },
  },
}
