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

/** By the paths of the source files. What they do to the words and the time is measured by `npm run bench -- whisper`. */
export const PATCHES: Record<string, Patch[]> = {
  'src/whisper.cpp': [...ENCODE_FIRST_WINDOW_ONCE, ...FLASH_ATTENTION_WITHOUT_GPU, ...FORESEE_ONE_TOKEN],
  'ggml/src/ggml-cpu/ggml-cpu.c': WAIT_BY_THE_LOAD,
}

export async function patchSource(folder: string): Promise<void> {
  for (const [path, patches] of Object.entries(PATCHES)) {
    let source = await readFile(join(folder, path), 'utf8')
    for (const [text, replacement] of patches) {
      const parts = source.split(text)
      if (parts.length !== 2) throw new Error(`${path} holds this ${parts.length - 1} times instead of once: ${text}`)
      source = parts.join(replacement)
    }
    await writeFile(join(folder, path), source)
  }
}
