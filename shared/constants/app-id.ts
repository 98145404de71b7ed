/** The name by which a desktop knows the application, and that of its .desktop file. */
export const APP_ID = 'app.quillmere.desktop'
