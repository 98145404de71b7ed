/*
 * Spanish texts for the developer tools, arranged like their four tabs: self-tests, system
 * permissions, runtime switches and the capture engine. Test entries carry a label and a
 * description under snake_case identifiers, whose prefixes cli, dictation, realtime and watch
 * reappear as group names. The extra group, suites, titles the runs that combine several tests.
 * Runtime switches last for the current run of the application, and their descriptions say from
 * when a change counts, for example from the next recording. Placeholders here use single braces,
 * as in {seconds}, unlike the double braces in the chat and download texts, so strings cannot be
 * copied between them unchanged.
 */
import type { Translated } from '../locale-module'

/**
 * The members of captureEngine.commands have two shapes: ping, capabilities, permissions, sources
 * and microphones are plain strings, while capability and fallback are objects with a label and a
 * description, so code that reads them must tell the two apart. State and method names such as
 * in_use or EnergyVadTwoLine stay untranslated because they are identifiers. helperRunning starts
 * in lower case with its article, so that it fits inside a sentence: as the value of
 * {prerequisites} it gives "Necesita: el programa auxiliar". Under capturePath, auto describes a
 * choice with a fallback, the engine where the system can run it and otherwise the window, while
 * the other two force one side.
 */
export const devTools: Translated<'devTools'> = {
  open: 'Herramientas de desarrollo (modo desarrollador)',
  title: 'Herramientas de desarrollo',
  description: 'Autopruebas, permisos e interruptores para desarrolladores.',
  hint: 'Las pruebas con cuenta atrás esperan esos segundos antes de empezar. Los registros detallados están en la consola de desarrollo.',
  run: 'Ejecutar',
  copy: 'Copiar',
  copied: 'Copiado',
  tabs: {
    tests: 'Pruebas',
    permissions: 'Permisos',
    runtime: 'Ejecución',
    captureEngine: 'Motor de captura',
  },
  tests: {
    results: 'Resultados',
    secondsLeft: '{seconds} s...',
    passed: 'Superada',
    failed: 'Fallida',
    mustPassFirst: 'Antes debe superarse: {tests}',
    prerequisites: 'Necesita: {prerequisites}',
    helperRunning: 'el programa auxiliar',
    runSuite: 'Ejecutar todas',
    suiteRunning: 'En curso...',
    suiteDone: 'Serie terminada',
    groups: {
      cli: 'Auxiliar',
      dictation: 'Dictado',
      realtime: 'Ventana',
      watch: 'Carpetas',
      suites: 'Series',
    },
    suites: {
      cli_basic: {
        name: 'Lo básico del programa auxiliar',
        description: 'Comprueba las funciones básicas del programa auxiliar',
      },
      dictation_basic: { name: 'Lo básico del dictado', description: 'Comprueba las funciones básicas del dictado' },
    },
    entries: {
      cli_http_client: { label: 'Cliente HTTP', description: 'Comprueba si se puede acceder al programa auxiliar' },
      cli_cursor_is_present: {
        label: 'Cursor de texto',
        description: 'Comprueba si el cursor está en un campo de texto',
      },
      cli_cursor_position: { label: 'Posición del cursor', description: 'Lee dónde está el cursor' },
      cli_focused_window: { label: 'Ventana activa', description: 'Lee qué ventana está activa' },
      cli_keyboard_input: {
        label: 'Entrada de teclado',
        description: 'Pega un texto de prueba en la ventana activa',
      },
      cli_dictation_start: {
        label: 'Órdenes al empezar un dictado',
        description: 'Pide de una vez el campo de texto, la ventana activa y la posición del cursor',
      },
      dictation_permission_check: {
        label: 'Permisos',
        description: 'Comprueba los permisos que necesitan el programa auxiliar y el dictado',
      },
      dictation_warmup_state: {
        label: 'Precarga',
        description: 'Muestra si hay un motor precargado (idle, warming, ready, in_use o error)',
      },
      dictation_system_state: { label: 'Estado del dictado', description: 'Lee el estado del sistema de dictado' },
      dictation_start: { label: 'Activar el dictado', description: 'Prepara el dictado, sin empezar ninguno' },
      dictation_show_window: {
        label: 'Mostrar la ventana de dictado',
        description: 'Muestra la ventana junto al cursor, sin motor',
      },
      dictation_open_devtools: {
        label: 'Abrir la consola de la ventana de dictado',
        description: 'Abre sus herramientas de desarrollo; muestra antes la ventana',
      },
      dictation_close_window: {
        label: 'Cerrar la ventana de dictado',
        description: 'La oculta, como tras un dictado',
      },
      dictation_stop: { label: 'Desactivar el dictado', description: 'Recoge todo y desactiva el dictado' },
      dictation_exec_start: {
        label: 'Inicio de un dictado',
        description: 'Lee todo lo que pide un dictado al empezar',
      },
      dictation_send_text: {
        label: 'Escribir un texto de prueba',
        description: 'Escribe en la ventana activa, tecla a tecla, como un dictado',
      },
      realtime_open_global_window: {
        label: 'Abrir la ventana global de tiempo real',
        description: 'Abre la ventana flotante sin sesión',
      },
      watch_service_state: {
        label: 'Estado de la vigilancia',
        description: 'Cuenta las carpetas vigiladas y las transcripciones en curso',
      },
    },
  },
  reset: {
    welcome: 'Muestra otra vez la bienvenida y las novedades en el próximo inicio.',
    all: 'Restablecer todo',
  },
  permissions: {
    title: 'Permisos',
    description: 'Los permisos del sistema para los enlaces, la grabación y el dictado.',
    browser: 'Navegador',
    checkAgain: 'Comprobar de nuevo',
    openSettings: 'Abrir los ajustes del sistema',
    status: {
      granted: 'Concedido',
      denied: 'No concedido',
      unknown: 'Desconocido',
      notApplicable: 'No procede',
    },
    cards: {
      browserSession: {
        title: 'Sesión del navegador',
        description: 'Si el sistema deja que Quillmere lea los datos de sesión de un navegador.',
      },
      microphone: { title: 'Micrófono', description: 'Para grabaciones y transcripción en tiempo real.' },
      screenRecording: {
        title: 'Grabación de pantalla',
        description: 'Para grabar la pantalla y el sonido del sistema.',
      },
      accessibility: { title: 'Accesibilidad', description: 'Para el dictado y el control de otras ventanas.' },
    },
  },
  runtime: {
    title: 'Interruptores de ejecución',
    description: 'Terminan con esta ejecución de la aplicación.',
    sessionOnly: 'Solo esta sesión',
    sqlLogs: {
      title: 'Registro de consultas SQL',
      description: 'Escribe cada consulta de la base de datos en la consola.',
    },
    mainWindowDevTools: {
      title: 'Herramientas de desarrollo de la ventana principal',
      description: 'Abre o cierra las herramientas de desarrollo de la ventana principal.',
    },
    asrMode: {
      title: 'Método de reconocimiento en tiempo real',
      description:
        'Sustituye el método de las sesiones que empiecen desde ahora. Es mejor usar los ajustes de fin de frase: este interruptor puede desaparecer.',
      options: {
        standard: {
          label: 'Según los ajustes (SileroVadTwoLine)',
          description: 'Detección de voz con Silero, con vista previa y línea definitiva',
        },
        fixedWindow: { label: 'FixedWindow', description: 'Tramos de tiempo fijos, estable con ruido' },
        energyVad: {
          label: 'EnergyVadTwoLine',
          description: 'Detección de voz por volumen, con vista previa y línea definitiva',
        },
        sileroVad: {
          label: 'SileroVadTwoLine',
          description: 'Detección de voz con Silero, con vista previa y línea definitiva',
        },
      },
    },
    vadPerSegment: {
      title: 'Detección de voz por segmento',
      description:
        'Solo para transcribir archivos. Es mejor usar los ajustes de fin de frase: este interruptor puede desaparecer.',
    },
    capturePath: {
      title: 'Vía de captura del sonido',
      description: 'Quién capta el sonido. Vale desde la próxima transcripción en tiempo real o grabación.',
      options: {
        auto: {
          label: 'Automática',
          description:
            'El motor de captura donde el sistema pueda ejecutarlo; si no, la ventana. Es lo predeterminado.',
        },
        webview: { label: 'Forzar la ventana', description: 'La ventana capta siempre' },
        captureEngine: {
          label: 'Forzar el motor de captura',
          description: 'El motor de captura capta siempre; solo para resolver problemas',
        },
      },
    },
  },
  captureEngine: {
    serve: 'Proceso de servicio',
    serveDescription: 'El proceso duradero del motor de captura (JSON-RPC por stdin y stdout).',
    runningWithPid: 'En marcha (PID: {pid})',
    stopped: 'Detenido',
    start: 'Iniciar',
    stop: 'Detener',
    refresh: 'Actualizar',
    localChecks: 'Comprobaciones locales',
    serveCommands: 'Órdenes del servicio',
    startFirst: 'Inicia primero el proceso de servicio',
    commands: {
      ping: 'Señal de vida',
      capabilities: 'Qué puede captar la plataforma',
      permissions: 'Estado de los permisos de pantalla y micrófono',
      sources: 'Pantallas y aplicaciones que se pueden captar',
      microphones: 'Micrófonos',
      capability: {
        label: 'Comprobar las capacidades',
        description: 'Comprueba la versión del sistema, el programa y el permiso de grabar la pantalla',
      },
      fallback: {
        label: 'Vía de captura',
        description: 'Quién captaría ahora el sonido, incluido lo forzado',
      },
    },
    totals: 'Fuentes por tipo',
    appPicture: 'Imagen de una aplicación',
    screenPicture: 'Imagen de una pantalla',
    preview: 'Vista previa',
    logoOf: 'Logotipo de {name}',
    previewOf: 'Vista previa de {name}',
    thumbnailOf: 'Miniatura de {name}',
    previewFailed: 'La vista previa ha fallado',
    previewMalformed: 'La vista previa no tiene la forma correcta',
  },
}
