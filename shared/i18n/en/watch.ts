/**
 * English texts for file-system failures of a watched folder, where unknown names no cause, unlike
 * the other four.
 */
export const watch = {
  fsErrors: {
    pathNotFolder: 'The selected path is not a folder',
    folderNotFound: 'Watch folder does not exist or was removed',
    folderNoPermission: 'No permission to access the watch folder',
    folderNotAccessible: 'Watch folder is not accessible (network disconnected or disk unmounted)',
    unknown: 'Unknown error',
  },
}
