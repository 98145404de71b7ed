/*
 * Holds the German texts for a start that fails or has to fall back to default settings, each
 * problem paired with what the user can do or expect.
 */
import type { StartUpTexts } from '../en/start-up'

/**
 * The \n puts the advice on its own line after {{path}}, which keeps a long path apart from the
 * sentence that follows.
 */
export const startUp: StartUpTexts = {
  failed: 'Quillmere konnte nicht starten',
  noRoom:
    'Auf dem Datenträger ist kein Speicherplatz mehr frei: {{path}}\nGeben Sie Speicherplatz frei und starten Sie Quillmere dann erneut.',
  foreignData:
    'Der Datenordner gehört einem anderen Benutzerkonto, das Ihre Notizen lesen könnte: {{path}}\nBitte geben Sie Quillmere einen eigenen Ordner.',
  libraryDamaged:
    'Die Bibliotheksdatei ist beschädigt: {{path}}\nSie wurde nicht verändert. Ersetzen Sie sie durch eine Sicherungskopie oder verschieben Sie sie, um mit einer leeren Bibliothek zu beginnen.',
  libraryTooNew:
    'Die Bibliothek wurde zuletzt mit einer neueren Version von Quillmere verwendet: {{path}}\nSie wurde nicht verändert. Bitte aktualisieren Sie Quillmere.',
  settingsDamaged:
    'Die Einstellungsdatei war beschädigt. Quillmere wurde daher mit den Standardeinstellungen gestartet.',
  settingsKept: 'Ihre Notizen sind nicht betroffen. Die beschädigte Datei wurde aufbewahrt: {{path}}',
}
