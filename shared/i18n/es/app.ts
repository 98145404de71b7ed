/*
 * Spanish texts for the application frame: the start-up screen, the page navigation and the side
 * links. Start-up progress is worded at two levels, single steps such as loading the prompts, and
 * the broader phases that group work as critical, secondary or background.
 */
import type { Translated } from '../locale-module'

/**
 * The key completed exists both directly under initialization and under phases; the two read the
 * same today but are separate entries, so a new wording has to be set in both.
 */
export const app: Translated<'app'> = {
  title: 'Quillmere',
  loading: {
    title: 'Quillmere AI',
    subtitle: 'Iniciando la inteligencia de voz...',
  },
  menu: 'Menú de la aplicación',
  navigation: 'Páginas',
  homeNav: 'Inicio',
  mediaNav: 'Notas',
  aiChatNav: 'Asistente',
  watchNav: 'Carpetas',
  linkNav: 'Enlace',
  settingNav: 'Ajustes',
  colorScheme: 'Cambiar entre claro y oscuro',
  initialization: {
    loadingConfig: 'Cargando los ajustes...',
    settingUpI18n: 'Configurando el idioma...',
    initializingDownloads: 'Preparando las descargas...',
    loadingSpaces: 'Cargando los espacios...',
    loadingPrompts: 'Cargando las instrucciones...',
    loadingAIServices: 'Cargando los servicios de IA...',
    completed: 'Listo',
    phases: {
      critical: 'Iniciando',
      secondary: 'Cargando tu trabajo',
      background: 'Terminando',
      completed: 'Listo',
    },
  },
  side: {
    doc: 'Documentación',
    feedback: 'Comentarios',
  },
}
