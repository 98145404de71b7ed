/*
 * Spanish texts for the AI chat, from its toolbar and message editing to the reasons why an answer
 * failed. The object is checked against the aiChat part of the Translated type, so a key added or
 * renamed here has to fit that type. Names inside double braces are placeholders and stay
 * untranslated, while the words around them may move.
 */
import type { Translated } from '../locale-module'

/**
 * The failure texts separate cases that look alike to a user: cutOff is a lost connection, closed
 * is the application ending, endless is an answer that was interrupted, and tooLong is the
 * service's own length limit. Merging them would lose the differing advice. The text noBuiltIn
 * quotes the heading «Servicios de IA», which is aiService.title in ai-settings.ts, so both must
 * be renamed together. With a count of 1, messageCount reads "Mensajes: 1", a form that needs no
 * separate singular.
 */
export const aiChat: Translated<'aiChat'> = {
  title: 'Asistente de IA',
  desc: 'Trabaja más rápido con la IA',
  searchPlaceholder: 'Buscar chats...',
  defaultChat: {
    title: 'Nuevo chat',
    content: 'Hola, soy el asistente de IA. ¿En qué puedo ayudarte hoy?',
    typeMessage: 'Escribe un mensaje, Intro lo envía ...',
    thinking: 'Pensando...',
  },
  chatToolbar: {
    resetContext: 'Reiniciar el contexto',
    promptLibrary: 'Instrucciones',
  },
  noChatSelected: 'Ningún chat elegido',
  prompt: {
    typePromptToSearch: 'Buscar una instrucción',
    noPromptResult: 'No se encontró ninguna instrucción',
  },
  reasoningDetail: 'Detalle del razonamiento',
  pausing: 'El servicio de IA está ocupado. Se le volverá a preguntar en {{seconds}} s.',
  regenerateTitle: 'Crear otro título',
  rename: { title: 'Cambiar el nombre del chat', placeholder: 'Nombre del chat' },
  titleFailed: 'El servicio de IA no encontró un título nuevo',
  selectChat: 'Chats',
  messageCount: 'Mensajes: {{count}}',
  service: 'Servicio de IA de este chat',
  stop: 'Detener la respuesta',
  editHint: 'Editando el mensaje...',
  saveHint: 'Pulsa',
  boundServiceDeleted: 'El servicio de IA de este chat se ha eliminado. Elige otro antes de continuar.',
  deletedServiceLabel: '{{name}} (eliminado)',
  failure: {
    unreachable: 'No se puede acceder al servicio de IA. Comprueba que esté en marcha y que su dirección sea correcta.',
    silent: 'El servicio de IA no respondió a tiempo. Inténtalo de nuevo.',
    redirected:
      'El servicio de IA remite a otra dirección, que no se ha seguido. Escríbela en los ajustes si confías en ella.',
    cutOff: 'La conexión se cortó antes de que terminara la respuesta.',
    closed: 'Quillmere se cerró antes de que terminara la respuesta.',
    noText: 'El servicio de IA envió una respuesta vacía.',
    badAddress: 'La dirección del servicio de IA debe empezar por http:// o https://.',
    badSocketAddress: 'La dirección de LM Studio debe empezar por ws:// o wss://.',
    endless: 'La respuesta no terminaba, así que se interrumpió.',
    tooLong: 'La respuesta no está completa: el servicio de IA ha alcanzado su límite de longitud.',
    withheld: 'El servicio de IA ha retenido su respuesta o el resto de ella.',
    noModelList:
      'Esta dirección responde, pero no con una lista de modelos. Compruébala: en muchos servicios termina en «/v1».',
    noModels: 'El servicio de IA no tiene ningún modelo listo. Carga uno allí e inténtalo de nuevo.',
    fillInFirst: 'Rellena primero los campos de arriba.',
    keyNeeded:
      'La dirección ha cambiado. Escribe de nuevo la clave de API: solo se envía a la dirección para la que se introdujo.',
    noBuiltIn:
      'No hay ningún servicio de IA en uso. Elige uno debajo del chat o añade uno en los ajustes, en «Servicios de IA».',
  },
}
