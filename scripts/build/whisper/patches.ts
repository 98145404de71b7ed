import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { WAIT_BY_THE_LOAD } from './patch-waiting'

/** A text that stands in whisper.cpp's source exactly once, and what takes its place. */
export type Patch = [text: string, replacement: string]

/** The language is told from the first window, which need not be encoded again for its words. */
const ENCODE_FIRST_WINDOW_ONCE: Patch[] = [
  [
    '    // auto-detect language if not specified\n',
    '    bool is_encoded = false;\n\n    // auto-detect language if not specified\n',
  ],
  [
    '        std::vector<float> probs(whisper_lang_max_id() + 1, 0.0f);\n',
    `        std::vector<float> probs(whisper_lang_max_id() + 1, 0.0f);
        state->exp_n_audio_ctx = std::min(params.audio_ctx, whisper_n_audio_ctx(ctx));
`,
  ],
  [
    '        state->lang_id = lang_id;\n        params.language = whisper_lang_str(lang_id);\n',
    `        state->lang_id = lang_id;
        is_encoded = true;
        params.language = whisper_lang_str(lang_id);
`,
  ],
  [
    '        if (!whisper_encode_internal(*ctx, *state, seek, ',
    '        if (!(is_encoded && seek == 0) && !whisper_encode_internal(*ctx, *state, seek, ',
  ],
]

/**
 * Flash attention makes the encoder faster on a processor, and the decoder slower. Taken from the 32-bit numbers that
 * are there anyway, it needs no copy of them either.
 */
const FLASH_ATTENTION_WITHOUT_GPU: Patch[] = [
  [
    `            if (wctx.params.flash_attn) {
                ggml_build_forward_expand(gf, ggml_cpy(ctx0, Kcur, ggml_view_1d(ctx0, kv_pad.k, `,
    `            if (!wctx.params.use_gpu) {
                struct ggml_tensor * K = ggml_permute(ctx0, ggml_reshape_3d(ctx0, Kcur, n_state_head, n_head, n_ctx), 0, 2, 1, 3);
                struct ggml_tensor * V = ggml_permute(ctx0, ggml_reshape_3d(ctx0, Vcur, n_state_head, n_head, n_ctx), 0, 2, 1, 3);

                cur = ggml_flash_attn_ext(ctx0, Q, K, V, nullptr, KQscale, 0.0f, 0.0f);
                cur = ggml_reshape_2d(ctx0, cur, n_state, n_ctx);
            } else if (wctx.params.flash_attn) {
                ggml_build_forward_expand(gf, ggml_cpy(ctx0, Kcur, ggml_view_1d(ctx0, kv_pad.k, `,
  ],
]

/** Of a prompt only the last token's successor is asked for, not that of each token. */
const FORESEE_ONE_TOKEN: Patch[] = [
  [
    '    //cur = ggml_view_2d(ctx0, cur, cur->ne[0], 1, cur->nb[1], (cur->ne[1] - 1)*cur->nb[1]);\n',
    `    if (n_tokens > 1 && batch.logits[0] == 0) {
        cur = ggml_view_2d(ctx0, cur, cur->ne[0], 1, cur->nb[1], (cur->ne[1] - 1)*cur->nb[1]);
    }
`,
  ],
  [
    'logits_out.data() + (n_vocab*i), sizeof(float)*(n_vocab*i), ',
    'logits_out.data() + (n_vocab*i), logits->ne[1] == n_tokens ? sizeof(float)*(n_vocab*i) : 0, ',
  ],
]

/**
 * For each token, the decoder reads nearly all its weights anew, which is most of its work. Turned into eight bits while
 * they are loaded, they take half the time, and half the memory. The two matrices that take in the encoder's result are
 * read once for each window.
 */
const EIGHT_BIT_DECODER: Patch[] = [
  ['#include "ggml-cpp.h"\n', '#include "ggml-cpp.h"\n#include "ggml-cpu.h"\n'],
  [
    'static bool whisper_model_load(struct whisper_model_loader * loader, whisper_context & wctx) {\n',
    `static void read_as_eight_bits(struct whisper_model_loader * loader, ggml_tensor * tensor) {
    const int64_t n_row = tensor->ne[0];
    const bool is_host = ggml_backend_buffer_is_host(tensor->buffer);
    const auto from_float = ggml_get_type_traits_cpu(tensor->type)->from_float;
    std::vector<ggml_fp16_t> halves(n_row);
    std::vector<float> floats(n_row);
    std::vector<char> copy(is_host ? 0 : ggml_nbytes(tensor));

    for (char * row = is_host ? (char *) tensor->data : copy.data(), * end = row + ggml_nbytes(tensor); row < end; row += tensor->nb[1]) {
        loader->read(loader->context, halves.data(), n_row*sizeof(ggml_fp16_t));
        ggml_cpu_fp16_to_fp32(halves.data(), floats.data(), n_row);
        from_float(floats.data(), row, n_row);
    }
    if (!is_host) {
        ggml_backend_tensor_set(tensor, copy.data(), 0, copy.size());
    }
}

static bool whisper_model_load(struct whisper_model_loader * loader, whisper_context & wctx) {
`,
  ],
  [
    '        ggml_op op = ASR_TENSOR_INFO.at(type);\n',
    `        ggml_op op = ASR_TENSOR_INFO.at(type);
        const bool takes_encoded = system == ASR_SYSTEM_CROSS && (type == ASR_TENSOR_ATTN_KEY_WEIGHT || type == ASR_TENSOR_ATTN_VALUE_WEIGHT);
        if (!wctx.params.use_gpu && system != ASR_SYSTEM_ENCODER && !takes_encoded && meta->type == GGML_TYPE_F16) {
            meta->type  = GGML_TYPE_Q8_0;
            meta->nb[0] = ggml_type_size(meta->type);
            meta->nb[1] = ggml_row_size(meta->type, meta->ne[0]);
            meta->nb[2] = meta->nb[3] = meta->nb[1]*meta->ne[1];
        }
`,
  ],
  [
    `                return false;
            }

            const size_t bpe = ggml_type_size(ggml_type(ttype));
`,
    `                return false;
            }

            if (tensor->type == GGML_TYPE_Q8_0 && ttype == GGML_TYPE_F16) {
                read_as_eight_bits(loader, tensor);
                total_size += ggml_nbytes(tensor);
                model.n_loaded++;
                continue;
            }

            const size_t bpe = ggml_type_size(ggml_type(ttype));
`,
  ],
]

/**
 * The encoder's attention packs its keys and values anew for each tile of rows, so that larger tiles do it less often.
 * They hold whole blocks of six rows, since the rows left over are taken one at a time. Blocks of six make full use of
 * 32 registers, too.
 */
const ATTENTION_TILES: Patch[] = [['#define GGML_FA_TILE_Q  64\n', '#define GGML_FA_TILE_Q  96\n']]
const ATTENTION_BLOCKS: Patch[] = [['GEMM_RM = 4;', 'GEMM_RM = 6;']]

/** Sixteen maxima side by side are found at once, where a single one waits for each comparison. */
const MAXIMUM_SIDE_BY_SIDE: Patch[] = [
  [
    `    float max = -INFINITY;
    for (int i = 0; i < n; ++i) {
        max = MAX(max, x[i]);
    }
`,
    `    float highest[16];
    for (int j = 0; j < 16; ++j) {
        highest[j] = -INFINITY;
    }
    int i = 0;
    for (; i + 16 <= n; i += 16) {
        for (int j = 0; j < 16; ++j) {
            highest[j] = MAX(highest[j], x[i + j]);
        }
    }
    float max = -INFINITY;
    for (int j = 0; j < 16; ++j) {
        max = MAX(max, highest[j]);
    }
    for (; i < n; ++i) {
        max = MAX(max, x[i]);
    }
`,
  ],
]

/**
 * GCC 12 is told that the processor reads the first eight bytes of this alone, and leaves out the others. Its matrix unit
 * then ends the program.
 */
export const WHOLE_TILE_CONFIG: Patch[] = [
  ['    _tile_loadconfig(&tc);\n', '    __asm__ volatile("" : : "m"(tc));\n    _tile_loadconfig(&tc);\n'],
]

/** By the paths of the source files. What they do to the words and the time is measured by `npm run bench -- whisper`. */
export const PATCHES: Record<string, Patch[]> = {
  'src/whisper.cpp': [
    ...ENCODE_FIRST_WINDOW_ONCE,
    ...FLASH_ATTENTION_WITHOUT_GPU,
    ...FORESEE_ONE_TOKEN,
    ...EIGHT_BIT_DECODER,
  ],
  'ggml/src/ggml-cpu/ggml-cpu.c': WAIT_BY_THE_LOAD,
  'ggml/src/ggml-cpu/amx/mmq.cpp': WHOLE_TILE_CONFIG,
  'ggml/src/ggml-cpu/common.h': ATTENTION_TILES,
  'ggml/src/ggml-cpu/simd-gemm.h': ATTENTION_BLOCKS,
  'ggml/src/ggml-cpu/vec.h': MAXIMUM_SIDE_BY_SIDE,
}

export async function patchSource(folder: string, byPath = PATCHES): Promise<void> {
  for (const [path, patches] of Object.entries(byPath)) {
    let source = await readFile(join(folder, path), 'utf8')
    for (const [text, replacement] of patches) {
      const parts = source.split(text)
      if (parts.length !== 2) throw new Error(`${path} holds this ${parts.length - 1} times instead of once: ${text}`)
      source = parts.join(replacement)
    }
    await writeFile(join(folder, path), source)
  }
}
