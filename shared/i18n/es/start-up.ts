/*
 * Spanish texts for a start that fails or falls back. Their shape comes straight from the English
 * texts, so both languages must change together.
 */
import type { StartUpTexts } from '../en/start-up'

/**
 * Keep {{path}} unchanged, since it marks where the file or folder is named. The two settings
 * texts describe a start that went ahead with default settings, unlike failed.
 */
export const startUp: StartUpTexts = {
  failed: 'Quillmere no se pudo iniciar',
  noRoom: 'El disco está lleno: {{path}}\nLibera espacio y vuelve a iniciar Quillmere.',
  foreignData:
    'La carpeta de datos pertenece a otra cuenta, que podría leer tus notas: {{path}}\nIndica a Quillmere una carpeta que te pertenezca.',
  libraryDamaged:
    'El archivo de la biblioteca está dañado: {{path}}\nNo se ha modificado. Sustitúyelo por una copia de seguridad o muévelo a otro lugar para empezar con una biblioteca vacía.',
  libraryTooNew:
    'La última vez, la biblioteca se usó con una versión más reciente de Quillmere: {{path}}\nNo se ha modificado. Actualiza Quillmere.',
  settingsDamaged:
    'El archivo de ajustes estaba dañado, por lo que Quillmere se ha iniciado con los ajustes predeterminados.',
  settingsKept: 'Tus notas no se han visto afectadas. El archivo dañado se ha conservado: {{path}}',
}
