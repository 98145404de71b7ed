/** Names of which one must exist in a model's folder. A name may be a file or a folder. */
export type RequiredEntry = readonly string[]
export type RequiredFileSet = readonly RequiredEntry[]

const network = (name: string): RequiredEntry => [`${name}.onnx`, `${name}.int8.onnx`]

export const SHERPA_ONNX_REQUIRED_FILES: RequiredFileSet = [
  network('encoder'),
  network('decoder'),
  network('joiner'),
  ['tokens.txt'],
]

/** The engine wants the tokenizer as these three files; it refuses a lone tokenizer.json. */
export const QWEN3_ONNX_MODEL_FILES: RequiredFileSet = [
  ['conv_frontend.onnx'],
  network('encoder'),
  network('decoder'),
  ['tokenizer/vocab.json'],
  ['tokenizer/merges.txt'],
  ['tokenizer/tokenizer_config.json'],
]

/** The encoder is too large for one ONNX file, so its weights lie beside it. */
export const COHERE_ONNX_MODEL_FILE_SETS: readonly RequiredFileSet[] = network('encoder').map((encoder) => [
  [encoder],
  [`${encoder}.data`],
  network('decoder'),
  ['tokens.txt'],
])
