/*
 * Registers with koffi the memory layout of the C structs and callbacks shared with the whisper
 * library, and types the settings that a decode may choose. The registration has to run before
 * other code refers to one of the names. Koffi derives each offset from the order and type of the
 * fields, so a missing or swapped one can shift those after it, and nothing here would notice.
 * `DecodeParams` exists for TypeScript alone, so its keys must stay equal to those of
 * `FullParams`.
 */
import koffi from 'koffi'

// These mirror whisper.h of the version that scripts/build/whisper/compile.ts pins, field for field.

export function defineStructs(): void {
  koffi.struct('ContextParams', {
    use_gpu: 'bool',
    flash_attn: 'bool',
    gpu_device: 'int',
    dtw_token_timestamps: 'bool',
    dtw_aheads_preset: 'int',
    dtw_n_top: 'int',
    dtw_aheads: koffi.struct({ n_heads: 'size_t', heads: 'void *' }),
    dtw_mem_size: 'size_t',
  })
  koffi.struct('VadContextParams', { n_threads: 'int', use_gpu: 'bool', gpu_device: 'int' })
  // Two ints and four floats fill 24 bytes, so the 64-bit times follow without a gap.
  koffi.struct('TokenData', {
    ...fields('int', 'id', 'tid'),
    ...fields('float', 'p', 'plog', 'pt', 'ptsum'),
    ...fields('int64_t', 't0', 't1', 't_dtw'),
    vlen: 'float',
  })
  // Spreads keep their written order, because an object lists such keys as they were inserted. The
  // five callback names become ten pointers, each function before its user data. As six ints,
  // `vad_params` just keeps 24 bytes in place.
  koffi.struct('FullParams', {
    ...fields('int', 'strategy', 'n_threads', 'n_max_text_ctx', 'offset_ms', 'duration_ms'),
    ...fields('bool', 'translate', 'no_context', 'no_timestamps', 'single_segment'),
    ...fields('bool', 'print_special', 'print_progress', 'print_realtime', 'print_timestamps', 'token_timestamps'),
    ...fields('float', 'thold_pt', 'thold_ptsum'),
    max_len: 'int',
    split_on_word: 'bool',
    max_tokens: 'int',
    debug_mode: 'bool',
    audio_ctx: 'int',
    tdrz_enable: 'bool',
    ...fields('str', 'suppress_regex', 'initial_prompt'),
    carry_initial_prompt: 'bool',
    prompt_tokens: 'void *',
    prompt_n_tokens: 'int',
    language: 'str',
    ...fields('bool', 'detect_language', 'suppress_blank', 'suppress_nst'),
    ...fields('float', 'temperature', 'max_initial_ts', 'length_penalty'),
    ...fields('float', 'temperature_inc', 'entropy_thold', 'logprob_thold', 'no_speech_thold'),
    ...fields('int', 'best_of', 'beam_size'),
    patience: 'float',
    ...['new_segment', 'progress', 'encoder_begin', 'abort', 'logits_filter'].reduce(
      (callbacks, name) => Object.assign(callbacks, fields('void *', `${name}_callback`, `${name}_user_data`)),
      {},
    ),
    grammar_rules: 'void *',
    ...fields('size_t', 'n_grammar_rules', 'i_start_rule'),
    grammar_penalty: 'float',
    vad: 'bool',
    vad_model_path: 'str',
    vad_params: koffi.array('int', 6),
  })
  koffi.proto('void LogCallback(int level, const char *text, void *data)')
  koffi.proto('void CountCallback(void *context, void *state, int count, void *data)')
  koffi.proto('bool ContinueCallback(void *context, void *state, void *data)')
  koffi.proto('bool AbortCallback(void *data)')
}

/**
 * `fields('int', 'id', 'tid')` gives `{ id: 'int', tid: 'int' }`; the order of the names becomes
 * the order in memory.
 */
function fields(type: string, ...names: string[]): Record<string, string> {
  return Object.fromEntries(names.map((name) => [name, type]))
}

/** The fields of `whisper_full_params` that runners choose; all others keep the library's defaults. */
export interface DecodeParams {
  strategy?: typeof GREEDY | typeof BEAM_SEARCH
  n_threads?: number
  n_max_text_ctx?: number
  translate?: boolean
  no_context?: boolean
  no_timestamps?: boolean
  single_segment?: boolean
  /** Ends a decode that repeats itself. */
  max_tokens?: number
  /** How much the encoder hears, in fiftieths of a second; 0 for all 30 s. */
  audio_ctx?: number
  token_timestamps?: boolean
  initial_prompt?: string
  language?: string
  detect_language?: boolean
  suppress_nst?: boolean
  temperature?: number
  /**
   * With 0, a failed decode is not repeated at a higher temperature.
   */
  temperature_inc?: number
  entropy_thold?: number
  logprob_thold?: number
  no_speech_thold?: number
  best_of?: number
  beam_size?: number
}

/**
 * Both go into the int `strategy`, so they must equal the library's own enum values.
 */
export const GREEDY = 0
export const BEAM_SEARCH = 1
