import { type AnyTensor, type OpenModel, Tensor } from '../native/onnx-runtime'

/** The numbers of a model's config.json that its decoding depends on. */
export interface MarianConfig {
  d_model: number
  decoder_attention_heads: number
  decoder_start_token_id: number
  eos_token_id: number
  pad_token_id: number
}

/** Beyond this many tokens the model has no positions left. */
const LONGEST_OUTPUT = 511

/** Where a model repeats itself without end, this stops it. */
const longestAnswerTo = (inputLength: number) => Math.min(LONGEST_OUTPUT, 3 * inputLength + 10)

const integers = (rows: number[][]) =>
  new Tensor('int64', BigInt64Array.from(rows.flat(), BigInt), [rows.length, rows[0]?.length ?? 0])

/** Translates token by token, always taking the likeliest next one. */
export class Marian {
  constructor(
    private readonly encoder: OpenModel,
    private readonly decoder: OpenModel,
    private readonly config: MarianConfig,
  ) {}

  /** All inputs go through the model together. */
  generate(inputs: number[][]): number[][] {
    const { eos_token_id: end, pad_token_id: pad } = this.config
    const width = Math.max(...inputs.map((tokens) => tokens.length))
    const padded = inputs.map((tokens) => [...tokens, ...Array<number>(width - tokens.length).fill(pad)])
    const mask = integers(inputs.map((tokens) => padded[0]?.map((_, index) => (index < tokens.length ? 1 : 0)) ?? []))
    const { last_hidden_state } = this.encoder.run({ input_ids: integers(padded), attention_mask: mask })

    const answers = inputs.map((): number[] => [])
    const isDone = inputs.map(() => false)
    let latest = inputs.map(() => this.config.decoder_start_token_id)
    let past = this.emptyPast(inputs.length)
    for (let step = 0; isDone.includes(false); step++) {
      const outputs = this.decoder.run({
        ...past,
        input_ids: integers(latest.map((token) => [token])),
        encoder_hidden_states: last_hidden_state,
        encoder_attention_mask: mask,
        use_cache_branch: new Tensor('bool', Uint8Array.of(step > 0 ? 1 : 0), [1]),
      })
      past = this.nextPast(past, outputs, step === 0)
      const likeliest = this.likeliestTokens(outputs.logits as Tensor)
      latest = likeliest.map((token, row) => {
        if (isDone[row] || token === end) isDone[row] = true
        else answers[row]?.push(token)
        if (step + 1 >= longestAnswerTo(inputs[row]?.length ?? 0)) isDone[row] = true
        return isDone[row] ? pad : token
      })
    }
    return answers
  }

  private emptyPast(rows: number): Record<string, AnyTensor> {
    const { decoder_attention_heads: heads, d_model } = this.config
    const empty = new Tensor('float32', new Float32Array(), [rows, heads, 0, d_model / heads])
    const names = this.decoder.inputNames.filter((name) => name.startsWith('past_key_values.'))
    return Object.fromEntries(names.map((name) => [name, empty]))
  }

  /** What belongs to the encoder comes with the first step only; later steps answer it empty. */
  private nextPast(past: Record<string, AnyTensor>, outputs: Record<string, Tensor>, isFirst: boolean) {
    return Object.fromEntries(
      Object.entries(past).map(([name, value]) => {
        const isKept = !isFirst && name.includes('.encoder.')
        return [name, isKept ? value : (outputs[name.replace('past_key_values', 'present')] as Tensor)]
      }),
    )
  }

  /** The padding counts as a token to the model, but is never an answer. */
  private likeliestTokens({ data, dims }: Tensor): number[] {
    const [rows = 0, , words = 0] = dims
    return Array.from({ length: rows }, (_, row) => {
      let best = -1
      let highest = Number.NEGATIVE_INFINITY
      for (let word = 0, at = row * words; word < words; word++, at++) {
        const value = data[at] as number
        if (value > highest && word !== this.config.pad_token_id) {
          highest = value
          best = word
        }
      }
      return best
    })
  }
}
