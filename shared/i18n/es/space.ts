/*
 * Supplies the Spanish texts for spaces, which each gather the notes of a project or topic. They
 * cover creating, editing, searching and deleting a space, moving notes between spaces, and the
 * warnings shown when work is still running at the moment of a switch.
 */
import type { Translated } from '../locale-module'

/**
 * The two blocked cases under switchConfirm differ in what the user can do. Running link tasks
 * must be finished or cancelled first, whereas files from watched folders can be stopped by the
 * switch and start again on return. The name limit of 20 characters and the description limit of
 * 50 are written into the sentences, so a changed limit means editing the text too. Deleting a
 * space is described as keeping its notes, which move to the default space, while its watched
 * folders are paused.
 */
export const space: Translated<'space'> = {
  messages: {
    switchFailed: 'No se pudo cambiar de espacio. Inténtalo de nuevo.',
    moveToSpaceSuccess: 'Movido a {{spaceName}}',
    saveFailed: 'No se pudo guardar el espacio. Inténtalo de nuevo.',
    removeFailed: 'No se pudo eliminar el espacio. Inténtalo de nuevo.',
  },
  switchConfirm: {
    linkBlockedTitle: 'Aún se están transcribiendo enlaces',
    linkBlockedBody:
      'Enlaces de este espacio que siguen en curso: {{count}}. Termínalos o cancélalos antes de cambiar de espacio.',
    goHandleLinkTasks: 'Ver los enlaces',
    watchBlockedTitle: 'Aún se están transcribiendo archivos',
    watchBlockedBody:
      'Archivos de las carpetas vigiladas de este espacio que se están transcribiendo: {{count}}. Al cambiar de espacio se detienen. Cuando vuelvas, empezarán de nuevo.',
    stopAndSwitch: 'Detener y cambiar',
    stayInCurrentSpace: 'Quedarme aquí',
  },
  workspace: 'Espacio',
  defaultWorkspace: 'Principal',
  actions: {
    moveToSpace: 'Mover a un espacio',
  },
  selectWorkspace: 'Elegir un espacio',
  dialogSubtitle:
    'Un espacio reúne las notas de un proyecto o tema. Sus carpetas vigiladas descansan mientras estás en otro.',
  createNewSpace: 'Nuevo espacio',
  editSpace: 'Editar el espacio',
  addSpace: 'Crear el espacio',
  searchSpaces: 'Buscar espacios',
  noSpacesFound: 'Ningún espacio coincide',
  noSpacesFoundDescription: 'Prueba otra palabra o crea un espacio.',
  footerText: 'Para mover una nota a otro espacio, haz clic derecho sobre ella en la lista de notas.',
  defaultBadge: 'Predeterminado',
  selectedSpace: 'Actual',
  fileCount: 'Notas: {{count}}',
  defaultWorkspaceDescription: 'Siempre está aquí. También recoge las notas de los espacios que eliminas.',
  noDescription: 'Sin descripción',
  spaceName: 'Nombre',
  spaceDescription: 'Descripción',
  workspaceNameLabel: 'Cambia el nombre de este espacio o para qué sirve.',
  workspaceNamePlaceholder: 'Entrevistas',
  descriptionPlaceholder: '¿Qué va en este espacio?',
  spaceNameRequired: 'Dale un nombre al espacio.',
  spaceNameTooLong: 'El nombre puede tener 20 caracteres como mucho.',
  spaceNameExists: 'Otro espacio tiene este nombre.',
  spaceDescriptionTooLong: 'La descripción puede tener 50 caracteres como mucho.',
  confirmDelete: '¿Eliminar este espacio?',
  confirmDeleteMessage:
    'Sus notas se conservan: pasan al espacio predeterminado. Sus carpetas vigiladas quedan en pausa.',
}
