/*
 * Explains in French why the app could not start, or why it started with default settings.
 */
import type { StartUpTexts } from '../en/start-up'

/**
 * In the four messages with `\n`, the first line names the cause and `{{path}}`, and the second
 * says what to do. `settingsDamaged` differs from them: the app did start, and `settingsKept`
 * tells where the damaged file remains.
 */
export const startUp: StartUpTexts = {
  failed: 'Quillmere n’a pas pu démarrer',
  noRoom: 'Le disque est plein : {{path}}\nLibérez de l’espace, puis relancez Quillmere.',
  foreignData:
    'Le dossier de données appartient à un autre compte, qui pourrait lire vos notes : {{path}}\nIndiquez à Quillmere un dossier qui vous appartient.',
  libraryDamaged:
    'Le fichier de la bibliothèque est endommagé : {{path}}\nIl n’a pas été modifié. Remplacez-le par une sauvegarde, ou déplacez-le pour repartir d’une bibliothèque vide.',
  libraryTooNew:
    'La bibliothèque a été utilisée en dernier par une version plus récente de Quillmere : {{path}}\nElle n’a pas été modifiée. Veuillez mettre Quillmere à jour.',
  settingsDamaged:
    'Le fichier des paramètres était endommagé. Quillmere a donc démarré avec les paramètres par défaut.',
  settingsKept: 'Vos notes ne sont pas concernées. Le fichier endommagé a été conservé : {{path}}',
}
