/**
 * Messages for a start that fails or has to fall back to default settings, exported by itself and
 * not a member of `en`. In most of them a line break divides what happened from what the user can
 * do, and `{{path}}` names the place concerned. The two library messages say that the file was
 * left as it is, which holds only if nothing has written to it before they are shown.
 * `settingsDamaged` differs from the failures: the program is running, and `settingsKept` adds
 * where the damaged file is.
 */
export const startUp = {
  failed: 'Quillmere could not start',
  noRoom: 'There is no room on the disk that holds {{path}}\nFree some space, then start Quillmere again.',
  foreignData:
    'The data folder belongs to another account, which could read your notes: {{path}}\nPlease give Quillmere a folder of your own.',
  libraryDamaged:
    'The library file is damaged: {{path}}\nIt was left as it is. Put a backup in its place, or move it away to begin with an empty library.',
  libraryTooNew:
    'The library was last used by a newer version of Quillmere: {{path}}\nIt was left as it is. Please update Quillmere.',
  settingsDamaged: 'The settings file was damaged, so Quillmere has started with its default settings.',
  settingsKept: 'Your notes are not affected. The damaged file was kept: {{path}}',
}

/**
 * Takes its keys from the object, so a message added above becomes required wherever this type is
 * used.
 */
export type StartUpTexts = typeof startUp
