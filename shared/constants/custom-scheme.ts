export const CUSTOM_FILE_PROTOCOL = 'quillmere'

/** A file by its whole path. */
export const CUSTOM_MEDIA_PROTOCOL_HOST = 'media'
export const CUSTOM_PROTOCOL_MEDIA = `${CUSTOM_FILE_PROTOCOL}://${CUSTOM_MEDIA_PROTOCOL_HOST}`
/** The pages' own pictures and scripts. */
export const CUSTOM_RESOURCE_PROTOCOL_HOST = 'public'
/** A picture in a message of the feedback centre, by an id of ours. */
export const CUSTOM_FEEDBACK_PROTOCOL_HOST = 'feedback'
/** A file in the folder of the translation models. */
export const CUSTOM_ONNX_MODEL_PROTOCOL_HOST = 'onnx-model'
/** A file in the "web" folder of the static resources. */
export const CUSTOM_WEB_PROTOCOL_HOST = 'web'
