/** The language of the pages, for the few texts that the main process shows by itself. */
export const appLanguage = { current: 'en' }
