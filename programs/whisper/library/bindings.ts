/*
 * Makes the C functions of whisper.cpp callable under shorter names. The first call of `whisper`
 * in a thread prepares koffi, loads the library and turns the prototypes into functions; later
 * calls get the same object. Callers pass the addresses of models, states and voice detectors back
 * in, and have to free them themselves.
 */
import { dirname, join } from 'node:path'
import koffi from 'koffi'
import { returnLargeBlocksToSystem } from './allocator'
import { defineStructs } from './structs'
import { waitBriefly } from './waiting'

/** An address in native memory. Threads of one process may hand it to each other. */
export type Pointer = bigint

/**
 * TypeScript does not compare these signatures with the prototypes below, so a change to one has
 * to be made in both.
 */
interface Bindings {
  setLog(callback: Pointer | null, data: null): void
  contextDefaults(): object
  loadModel(path: string, params: object): Pointer | null
  freeModel(model: Pointer): void
  isMultilingual(model: Pointer): number
  vocabularySize(model: Pointer): number
  modelType(model: Pointer): string
  languageId(code: string): number
  languageCode(id: number): string
  endOfText(model: Pointer): number
  /**
   * Answers an address rather than a string, since a token may end within a character; the decoder
   * reads its bytes up to the zero.
   */
  tokenText(model: Pointer, token: number): Pointer
  /**
   * Null when it fails. The model is loaded without a state, so decoding needs one from here.
   */
  createState(model: Pointer): Pointer | null
  freeState(state: Pointer): void
  decodeDefaults(strategy: number): object
  /**
   * Zero means success, as it does for `continueText`.
   */
  decode(model: Pointer, state: Pointer, params: object, samples: Float32Array, count: number): number
  stateLanguage(state: Pointer): number
  lastLanguage(): number
  startToken(model: Pointer): number
  languageToken(model: Pointer, id: number): number
  continueText(model: Pointer, state: Pointer, tokens: Int32Array, count: number, past: number, threads: number): number
  /**
   * The address of one float per token of the vocabulary. Those of the languages start at
   * `languageToken(model, 0)`, and there are `lastLanguage() + 1` of them.
   */
  nextTokenScores(state: Pointer): Pointer
  segmentCount(state: Pointer): number
  /**
   * In hundredths of a second, like `t0` and `t1` of a token, and not in samples.
   */
  segmentStart(state: Pointer, segment: number): number
  segmentEnd(state: Pointer, segment: number): number
  tokenCount(state: Pointer, segment: number): number
  token(state: Pointer, segment: number, token: number): { id: number; p: number; t0: number; t1: number }
  loadVad(path: string, params: object): Pointer | null
  freeVad(vad: Pointer): void
  runVad(vad: Pointer, samples: Float32Array, count: number): boolean
  resetVad(vad: Pointer): void
  vadCount(vad: Pointer): number
  vadProbabilities(vad: Pointer): Pointer
}

/**
 * The record type demands a prototype for each name above. Struct names such as FullParams must be
 * known to koffi before these are parsed.
 */
const PROTOTYPES: Record<keyof Bindings, string> = {
  setLog: 'void whisper_log_set(void *, void *)',
  contextDefaults: 'ContextParams whisper_context_default_params()',
  loadModel: 'void *whisper_init_from_file_with_params_no_state(str, ContextParams)',
  freeModel: 'void whisper_free(void *)',
  isMultilingual: 'int whisper_is_multilingual(void *)',
  vocabularySize: 'int whisper_n_vocab(void *)',
  modelType: 'str whisper_model_type_readable(void *)',
  languageId: 'int whisper_lang_id(str)',
  languageCode: 'str whisper_lang_str(int)',
  endOfText: 'int whisper_token_eot(void *)',
  tokenText: 'void *whisper_token_to_str(void *, int)',
  createState: 'void *whisper_init_state(void *)',
  freeState: 'void whisper_free_state(void *)',
  decodeDefaults: 'FullParams whisper_full_default_params(int)',
  decode: 'int whisper_full_with_state(void *, void *, FullParams, const float *, int)',
  stateLanguage: 'int whisper_full_lang_id_from_state(void *)',
  lastLanguage: 'int whisper_lang_max_id()',
  startToken: 'int whisper_token_sot(void *)',
  languageToken: 'int whisper_token_lang(void *, int)',
  continueText: 'int whisper_decode_with_state(void *, void *, const int *, int, int, int)',
  nextTokenScores: 'void *whisper_get_logits_from_state(void *)',
  segmentCount: 'int whisper_full_n_segments_from_state(void *)',
  segmentStart: 'int64_t whisper_full_get_segment_t0_from_state(void *, int)',
  segmentEnd: 'int64_t whisper_full_get_segment_t1_from_state(void *, int)',
  tokenCount: 'int whisper_full_n_tokens_from_state(void *, int)',
  token: 'TokenData whisper_full_get_token_data_from_state(void *, int, int)',
  loadVad: 'void *whisper_vad_init_from_file_with_params(str, VadContextParams)',
  freeVad: 'void whisper_vad_free(void *)',
  runVad: 'bool whisper_vad_detect_speech_no_reset(void *, const float *, int)',
  resetVad: 'void whisper_vad_reset_state(void *)',
  vadCount: 'int whisper_vad_n_probs(void *)',
  vadProbabilities: 'void *whisper_vad_probs(void *)',
}

/** The tokenizer recurses for each character: a long Chinese prompt overflows the default stack. */
const NATIVE_STACK_BYTES = 16 * 2 ** 20

let bindings: Bindings | undefined

/** whisper.cpp's C functions. Each thread binds them once, from the library that lies beside the running script. */
export function whisper(): Bindings {
  // Assigned once `bind` has succeeded; if it throws, the next call tries again.
  bindings ??= bind(dirname(process.argv[1] as string))
  return bindings
}

function bind(folder: string): Bindings {
  // Comes before any library is loaded, `returnLargeBlocksToSystem` included, because koffi
  // settles its memory then. The spread keeps its other settings.
  koffi.config({ ...koffi.config(), sync_stack_size: NATIVE_STACK_BYTES })
  defineStructs()
  returnLargeBlocksToSystem()
  waitBriefly()
  const name = process.platform === 'win32' ? 'whisper' : 'libwhisper'
  // `koffi.extension` brings its own dot, as in libwhisper.so on Linux or whisper.dll on Windows.
  const library = koffi.load(join(folder, name + koffi.extension))
  // Looks up every function at once, so a library that lacks one fails here and not in the middle
  // of a decode.
  const functions = Object.entries(PROTOTYPES).map(([key, prototype]) => [key, library.func(prototype)])
  return Object.fromEntries(functions)
}
