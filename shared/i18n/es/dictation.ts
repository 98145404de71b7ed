/*
 * Spanish texts for dictation: setting it up, its state, its history, the choice of a shortcut and
 * the small window shown while speaking. The main object covers those screens, and a second,
 * smaller export holds the texts of the real-time option under its own type key. Error texts
 * mostly pair a cause with the next step, such as checking the microphone and dictating again. No
 * string here has a placeholder, so each one can be shown as it stands.
 */
import type { Translated } from '../locale-module'

/**
 * The desktop texts cover two ways of getting a shortcut. With questions and keys, the desktop
 * hands the keys over and they are changed under its applications settings; with settingsQuestion
 * and settingsKeys, Quillmere adds a shortcut to the desktop's keyboard settings until dictation
 * is switched off. The quoted labels «Permitir la interacción remota» and «Compartir» recur in
 * errors.typingRefused, so they must be changed in all three places. Trigger names come in pairs,
 * where rightOption is "Option" and rightOptionWindows is "Alt". history.emptyState separates an
 * empty history from a search without a match, and window.copied tells where the text went when
 * typing failed.
 */
export const dictation: Translated<'dictation'> = {
  introduceTexts: {
    main: 'Con unos pocos ajustes puedes empezar a dictar',
    text1: 'Habla en lugar de teclear: donde y cuando quieras, con las manos libres.',
    text2: 'Con un asistente de IA, crea tu propia forma de trabajar.',
    text3: 'Tus propios atajos para empezar al instante',
  },
  actions: {
    enableDictationTitle: 'Activar el dictado',
    shortcutKeyTitle: 'Atajo',
    modifyShortcutKey: 'Cambiar el atajo',
    dictationInputPlaceholder: 'Haz clic aquí y dicta para probarlo',
    defaultMicrophone: 'Micrófono predeterminado',
    openSettings: 'Abrir los ajustes',
  },
  quickStart: {
    testHint: 'Haz clic en este campo para probar el dictado',
  },
  status: {
    disabled: 'Dictado desactivado',
    starting: 'Iniciando...',
    recording: 'Grabando',
    readyWithPending: 'Listo (ajustes cambiados)',
    ready: 'Listo',
    error: 'Error',
    idle: 'Inactivo',
    noModel: 'No hay modelo para dictar',
    noModelHint: 'Descarga primero un modelo para poder dictar',
    shortcutDisabled: 'El atajo de dictado está desactivado',
    shortcutDisabledHint: 'Activa el atajo para poder dictar',
    accessibilityRequired: 'El dictado necesita el permiso de accesibilidad',
    accessibilityRequiredHint:
      'Concede el permiso de accesibilidad en los ajustes del sistema para que el dictado pueda escribir en otras aplicaciones',
  },
  desktop: {
    questions:
      'Al activarlo, el escritorio pregunta dos veces: por las teclas y si Quillmere puede escribir. Active ahí «Permitir la interacción remota» y pulse «Compartir».',
    keys: 'El escritorio cede estas teclas. Cámbielas en su configuración, en Aplicaciones, Quillmere.',
    settingsQuestion:
      'Al activarlo, Quillmere añade un atajo a la configuración del escritorio, hasta que lo desactive. Después el escritorio pregunta si Quillmere puede escribir: active ahí «Permitir la interacción remota» y pulse «Compartir».',
    settingsKeys: 'Este atajo está en la configuración del escritorio, en Teclado. Cámbielo allí.',
    xwaylandOnly: 'En este escritorio, Quillmere solo puede escribir en programas que funcionan a través de XWayland.',
  },
  aiProcessing: {
    processTextPrompt: 'Procesa el siguiente texto:',
  },
  errors: {
    keysRefused: 'El escritorio no ha cedido ninguna tecla al dictado. Vuelva a activarlo y confírmelas.',
    typingRefused:
      'Quillmere todavía no puede escribir. Vuelva a activar el dictado, active «Permitir la interacción remota» en la pregunta y pulse «Compartir».',
    platformNotSupported: 'Por ahora, el dictado solo funciona en Linux.',
    displayMissing: 'El dictado necesita un escritorio con X11.',
    microphoneLost: 'No se pudo acceder al micrófono. Comprueba que esté conectado y dicta de nuevo.',
    keyRefused: 'No se pudo establecer el atajo. Puede que lo use otro programa: elige uno distinto.',
    engineStopped: 'El motor de voz dejó de funcionar. Dicta de nuevo.',
    helperUnavailable: 'No se pudo acceder al programa que escribe por ti. Inténtalo de nuevo.',
  },
  history: {
    title: 'Historial de dictados',
    description: 'Los dictados del espacio actual, para buscarlos, copiarlos y eliminarlos.',
    number: 'N.º',
    time: 'Hora',
    content: 'Contenido',
    model: 'Modelo',
    actions: 'Acciones',
    copy: 'Copiar',
    pages: 'Páginas',
    previousPage: 'Página anterior',
    nextPage: 'Página siguiente',
    emptyState: {
      title: 'Aún no hay dictados',
      description: 'Aquí aparecerán tus dictados terminados, para releerlos y reutilizarlos.',
      action: 'Abrir los ajustes de dictado',
      searchTitle: 'Ningún dictado coincide',
      searchDescription: 'Prueba otra palabra o borra la búsqueda.',
    },
  },
  keyboardShortcut: {
    title: 'Atajo de teclado',
    description: 'Elige una tecla o tu propia combinación',
    triggerTypes: {
      title: 'Tipo de atajo',
      fnKey: 'Tecla Fn',
      fnKeyWindows: 'Ctrl (derecha)',
      rightCommand: 'Command (derecha)',
      rightCommandWindows: 'Win (derecha)',
      rightOption: 'Option (derecha)',
      rightOptionWindows: 'Alt (derecha)',
      esc: 'Escape',
      custom: 'Personalizado',
      unknown: 'Desconocido',
      notSet: 'Sin definir',
      noKeys: 'Pulsa las teclas',
    },
    customShortcut: {
      title: 'Atajo personalizado',
      placeholder: 'Haz clic para registrarlo',
      recording: 'Pulsa las teclas...',
      clear: 'Borrar',
      recordingTipActive:
        '💡 Consejo: pulsa la combinación que quieras; al soltar las teclas, el registro termina solo',
      recordingTipInactive: '💡 Consejo: haz clic en el campo y pulsa después la combinación que quieras',
    },
    recording: {
      indicator: 'Registrando',
    },
    conflict: {
      systemConflict: 'Ya lo usa el sistema',
      appConflict: 'Ya lo usa otra aplicación',
      invalidConfig: 'Atajo no válido: no bastan las teclas modificadoras',
      typingKey: 'Con esta tecla ya no podrías escribir. Añade Ctrl, Alt u otra parecida.',
      pleaseSetCustom: 'Establece un atajo personalizado',
    },
    validation: {
      validating: 'Comprobando el atajo...',
      success: 'El atajo está libre',
      failed: 'El atajo no es válido',
      checkError: 'No se pudo comprobar si el atajo está libre',
      saveError: 'No se pudo establecer el atajo. Elige otro o inténtalo de nuevo.',
    },
    actions: {
      cancel: 'Cancelar',
      save: 'Guardar',
      saving: 'Registrando...',
    },
    platform: {
      macosKeyboard: '🍎 Teclado de macOS',
      windowsKeyboard: '🪟 Teclado de Windows',
    },
    theme: {
      lightTheme: '🔅 Tema claro',
      darkTheme: '🔆 Tema oscuro',
    },
  },
  window: {
    unexpectedError: 'Ha ocurrido algo inesperado',
    transcribing: 'Transcribiendo...',
    rewriting: 'La IA está reescribiendo el texto...',
    copied: 'No se pudo escribir. El texto está en el portapapeles.',
  },
}

/**
 * The inner keys are upper case, and since property names are case-sensitive, LABEL and label
 * would be different entries. BETA_TAG brings its own parentheses: placed after LABEL it reads
 * "Dictado en tiempo real (en desarrollo)", so the code that joins them must not add another pair.
 * This object is separate from dictation.status, which names the states of dictation itself.
 */
export const dictationStatus: Translated<'dictationStatus'> = {
  realtimeDictation: {
    LABEL: 'Dictado en tiempo real',
    DESCRIPTION: 'Muestra el texto mientras dictas',
    BETA_TAG: '(en desarrollo)',
  },
  actions: {
    CLICK_TO_RETRY: 'Haz clic para reintentar',
    WAIT_FOR_PROCESSING: 'Espera a que termine el proceso',
  },
}
