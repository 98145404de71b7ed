/*
 * Holds the Spanish names of ready-made AI instructions together with the instructions themselves.
 * Entries in the four titled groups, common, meeting, learning and entertainment, and in the
 * dictation group pair a short name for display with a content text that tells the model what to
 * do. Unlike ordinary labels, the content texts shape the result, so a change of wording changes
 * what users get back. The dictation group has no title, and aiTasks holds a bare string instead
 * of a name and content pair.
 */
import type { Translated } from '../locale-module'

/**
 * The language of the answer is set inside each instruction. Meeting, learning and entertainment
 * prompts ask for Spanish outright, while textPolishing and the dictation clean-up prompts name no
 * language. The two translation prompts run in opposite directions: the common one turns text into
 * Spanish, or into English if it is already Spanish; dictation turns it into English, or into
 * Spanish if it is already English. autoSummary keeps the transcript's own language and caps the
 * length through {{MAX_OUTPUT_LENGTH}}: with 200 it asks for "200 caracteres como mucho". That
 * slot's name must stay unchanged.
 */
export const prompts: Translated<'prompts'> = {
  common: {
    title: 'Comunes',
    summarize: {
      name: 'Resumir',
      content:
        'Resume esto en español. Empieza con una frase que diga de qué trata y enumera después los puntos principales en el orden en que aparecen. Conserva exactamente los nombres, los números y las fechas.',
    },
    textPolishing: {
      name: 'Pulir el texto',
      content:
        'Convierte esto en lenguaje escrito claro. Quita muletillas y repeticiones, corrige lo que claramente se oyó mal y añade párrafos. Conserva el sentido, el orden y el tono, y no omitas nada.',
    },
    keywordsExtraction: {
      name: 'Palabras clave',
      content:
        'Enumera en español las diez palabras clave y nombres más importantes, los más importantes primero, cada uno con unas palabras sobre por qué importa aquí.',
    },
    sentimentAnalysis: {
      name: 'Ánimo',
      content:
        'Describe en español el ánimo: ¿es positivo, neutro o negativo, y dónde cambia? Apoya cada observación con una cita breve.',
    },
    translation: {
      name: 'Traducir',
      content:
        'Traduce esto al español. Si ya está en español, tradúcelo al inglés. Escribe como lo haría un hablante nativo y conserva los nombres y los términos técnicos.',
    },
  },
  meeting: {
    title: 'Reunión',
    meetingSummary: {
      name: 'Acta',
      content:
        'Escribe en español el acta de esta reunión con estos títulos: Objetivo, Temas, Decisiones, Cuestiones abiertas, Próximos pasos. Usa puntos breves y escribe solo lo que se dijo de verdad.',
    },
    actionItemExtraction: {
      name: 'Tareas',
      content:
        'Enumera en español todas las tareas acordadas en una tabla con las columnas Tarea, Quién y Para cuándo. Donde algo no se dijo, escribe «por decidir».',
    },
    topicAnalysis: {
      name: 'Temas',
      content:
        '¿Qué temas se trataron? Da en español, para cada uno, los argumentos, en qué hubo acuerdo o desacuerdo y cómo terminó.',
    },
    participantPerspective: {
      name: 'Puntos de vista',
      content:
        '¿Qué quiere cada participante, y por qué? Describe en español cada punto de vista con justicia, en dos o tres frases, e indica dónde chocan.',
    },
  },
  learning: {
    title: 'Aprendizaje',
    courseSummary: {
      name: 'Apuntes',
      content:
        'Convierte esta clase en apuntes en español con los que pueda estudiar: un breve resumen y después el contenido en secciones con títulos, con cada definición, fórmula y ejemplo.',
    },
    keyKnowledgePoint: {
      name: 'Ideas clave',
      content:
        'Explica en español las ideas más importantes, cada una con palabras sencillas y un ejemplo, para que las entienda quien no conoce el tema.',
    },
    generateReviewMaterial: {
      name: 'Preguntas de repaso',
      content:
        'Escribe en español diez preguntas que comprueben si he entendido esto, de fácil a difícil. Pon las respuestas al final, con su propio título.',
    },
  },
  entertainment: {
    title: 'Entretenimiento',
    plotSummary: {
      name: 'Argumento',
      content: 'Cuenta en español la historia en unos párrafos, de principio a fin, con sus puntos de giro.',
    },
    characterAnalysis: {
      name: 'Personajes',
      content:
        'Describe en español a los personajes principales: qué los mueve, cómo se relacionan entre sí y cómo cambian.',
    },
    sceneAnalysis: {
      name: 'Escenas',
      content:
        'Divide esto en sus escenas. Di en español, para cada una, dónde ocurre, quién está, qué pasa y qué significa para la historia.',
    },
  },
  dictation: {
    simple: {
      name: 'Tal como se dijo',
      content: 'Corrige solo la puntuación, las mayúsculas y lo que claramente se oyó mal. No cambies nada más.',
    },
    aiRevise: {
      name: 'Pasar a limpio',
      content:
        'Convierte lo que he dictado en lenguaje escrito claro: quita muletillas y repeticiones y aplica las correcciones que hago al hablar. Conserva mi sentido y mi tono.',
    },
    aiEmail: {
      name: 'Correo',
      content:
        'Convierte lo que he dictado en un correo amable y conciso, con saludo, párrafos cortos y despedida. No añadas datos.',
    },
    aiQuestion: {
      name: 'Responder',
      content: 'Responde en español a la pregunta que he dictado, con brevedad y acierto. Si no estás seguro, dilo.',
    },
    aiTranslate: {
      name: 'Traducir',
      content:
        'Traduce al inglés lo que he dictado. Si ya está en inglés, tradúcelo al español. Da solo la traducción.',
    },
  },
  aiTasks: {
    autoSummary:
      'Resume la siguiente transcripción en {{MAX_OUTPUT_LENGTH}} caracteres como mucho, en su propio idioma. Responde solo con el resumen.',
  },
}
