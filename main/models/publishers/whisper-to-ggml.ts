/*
 * Turns a checkpoint folder into one stream of bytes: header numbers, mel filters, vocabulary,
 * then each tensor with a small header of its own. The configuration decides how many blocks
 * `tensorOrder` lists, and that list pairs each name to write with the name to read from the
 * weights. Tensors are read and converted piece by piece while the consumer pulls, so the order of
 * the yields is the layout of the result.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Safetensors } from './safetensors'

export const CHECKPOINT_WEIGHTS = 'model.safetensors'
export const CHECKPOINT_TEXTS = ['config.json', 'preprocessor_config.json', 'vocab.json']

export const GGML_MAGIC = 0x67676d6c
const F32 = 0
const F16 = 1

const HEADER_FIELDS = [
  'vocab_size',
  'max_source_positions',
  'd_model',
  'encoder_attention_heads',
  'encoder_layers',
  'max_target_positions',
  'd_model',
  'decoder_attention_heads',
  'decoder_layers',
  'num_mel_bins',
] as const

type Config = Record<(typeof HEADER_FIELDS)[number], number>
type Side = 'encoder' | 'decoder'
type Renaming = [ggmlName: string, checkpointName: string]

/** The bytes of whisper.cpp's published file for the OpenAI checkpoint in `folder`: the very same, in the same order. */
export async function* ggmlFromCheckpoint(folder: string): AsyncGenerator<Uint8Array> {
  const readJson = async (name: string) => JSON.parse(await readFile(join(folder, name), 'utf8'))
  // `Promise.all` keeps the order of `CHECKPOINT_TEXTS`, so the three names here must follow that
  // list.
  const [config, preprocessor, vocabulary] = await Promise.all(CHECKPOINT_TEXTS.map(readJson))
  yield integers(GGML_MAGIC, ...HEADER_FIELDS.map((field) => config[field]), F16)
  yield melFilters(preprocessor.mel_filters)
  yield tokens(vocabulary)

  const weights = await Safetensors.open(join(folder, CHECKPOINT_WEIGHTS))
  try {
    for (const [name, source] of tensorOrder(config)) {
      const stored = weights.shapeOf(source)
      const isConvolutionBias = /conv\d\.bias$/.test(name)
      // Vectors and the positional embeddings stay in 32 bits; everything else is halved. The type
      // written in the tensor's header must agree with the bytes that follow it.
      const type = stored.length === 1 || name.endsWith('positional_embedding') ? F32 : F16
      // Dimensions are written innermost first, so a shape of [1000, 384] goes out as 384, 1000.
      // The bias of a convolution gets a leading 1 and counts as two-dimensional: [384] becomes 1,
      // 384.
      const dimensions = isConvolutionBias ? [1, ...stored] : stored.toReversed()
      yield Buffer.concat([integers(dimensions.length, name.length, type, ...dimensions), Buffer.from(name)])
      for await (const piece of weights.read(source)) yield type === F32 ? piece : toHalfFloats(piece)
    }
  } finally {
    // Runs as well when the consumer stops early or a tensor is missing, so the file never stays
    // open.
    await weights.close()
  }
}

function integers(...values: number[]): Uint8Array {
  return new Uint8Array(Int32Array.from(values).buffer)
}

function melFilters(rows: number[][]): Uint8Array {
  // Adding zero turns the checkpoint's -0 into the +0 of the published files.
  const values = Float32Array.from(rows.flat(), (value) => value + 0)
  // The width is derived from the flattened values, which needs rows of equal length: 80 rows with
  // 16,080 values in all give 80 and 201.
  return Buffer.concat([integers(rows.length, values.length / rows.length), new Uint8Array(values.buffer)])
}

const isPrintable = (byte: number) => (byte >= 33 && byte <= 126) || (byte >= 161 && byte !== 173)
/**
 * Lists bytes 0 to 32, 127 to 160, and 173 in rising order. The position in this list is what a
 * character from 256 upwards stands for.
 */
const UNPRINTABLE = Array.from({ length: 256 }, (_, byte) => byte).filter((byte) => !isPrintable(byte))

/** The vocabulary writes each byte as a printable character: itself where it is one, else one from 256 upwards. */
export function bytesOfToken(text: string): Uint8Array {
  // Character 288 looks up position 32 and gives byte 32, the space. For a character below 256 the
  // index is negative and finds nothing, so its own code is the byte.
  return Uint8Array.from(text, (character) => UNPRINTABLE[character.charCodeAt(0) - 256] ?? character.charCodeAt(0))
}

/**
 * A token's number is not written, only its place, hence the sorting by number. Each text is
 * preceded by its length in bytes, not in characters.
 */
function tokens(vocabulary: Record<string, number>): Uint8Array {
  const texts = Object.entries(vocabulary)
    .filter(([text]) => text !== '<|endoftext|>')
    .sort(([, one], [, other]) => one - other)
    .map(([text]) => bytesOfToken(text))
  return Buffer.concat([integers(texts.length), ...texts.flatMap((bytes) => [integers(bytes.length), bytes])])
}

/**
 * The order is part of the file's layout: both positional embeddings come first, the decoder's
 * ahead of the encoder's, then the rest of the decoder and the rest of the encoder.
 */
function tensorOrder(config: Config): Renaming[] {
  const under = (side: Side, names: Renaming[]) =>
    names.map(([name, source]): Renaming => [`${side}.${name}`, `model.${side}.${source}`])
  const positions: Renaming = ['positional_embedding', 'embed_positions.weight']
  return [
    ...under('decoder', [positions]),
    ...under('encoder', [positions]),
    ...under('decoder', [
      ['token_embedding.weight', 'embed_tokens.weight'],
      ...blocks('decoder', config.decoder_layers),
      ...layer('ln', 'layer_norm'),
    ]),
    ...under('encoder', [
      ...layer('conv1', 'conv1'),
      ...layer('conv2', 'conv2'),
      ...blocks('encoder', config.encoder_layers),
      ...layer('ln_post', 'layer_norm'),
    ]),
  ]
}

function layer(name: string, source: string): Renaming[] {
  // The key projections have no bias in the checkpoint, and asking for one would make the reader
  // throw.
  const parts = name.endsWith('.key') ? ['weight'] : ['weight', 'bias']
  return parts.map((part) => [`${name}.${part}`, `${source}.${part}`])
}

function attention(name: string, source: string): Renaming[] {
  return [
    ...layer(`${name}_ln`, `${source}_layer_norm`),
    ...layer(`${name}.query`, `${source}.q_proj`),
    ...layer(`${name}.key`, `${source}.k_proj`),
    ...layer(`${name}.value`, `${source}.v_proj`),
    ...layer(`${name}.out`, `${source}.out_proj`),
  ]
}

/**
 * Repeats one block's list per index, so `blocks.0.mlp.0.weight` is read from
 * `layers.0.fc1.weight`. An encoder block has 15 tensors; a decoder block has 24, since
 * cross-attention adds 9.
 */
function blocks(side: Side, count: number): Renaming[] {
  const block = [
    ...layer('mlp_ln', 'final_layer_norm'),
    ...layer('mlp.0', 'fc1'),
    ...layer('mlp.2', 'fc2'),
    ...attention('attn', 'self_attn'),
    ...(side === 'decoder' ? attention('cross_attn', 'encoder_attn') : []),
  ]
  return Array.from({ length: count }, (_, index) =>
    block.map(([name, source]): Renaming => [`blocks.${index}.${name}`, `layers.${index}.${source}`]),
  ).flat()
}

/** The weights were trained in 16 bits and only widened for the checkpoint, so nothing needs rounding. */
function toHalfFloats(piece: Buffer): Uint8Array {
  // A view, not a copy: the piece must start at a multiple of four bytes.
  const singles = new Uint32Array(piece.buffer, piece.byteOffset, piece.length / 4)
  const halves = new Uint16Array(singles.length)
  for (let index = 0; index < singles.length; index++) {
    const bits = singles[index] as number
    const sign = (bits >>> 16) & 0x8000
    // The exponent's bias falls from 127 to 15, a difference of 112. For 1.0 the stored 127
    // becomes 15, which gives 0x3c00. Magnitudes must stay below 65,536 to fit.
    const exponent = ((bits >>> 23) & 0xff) - 112
    const fraction = bits & 0x7fffff
    if (exponent > 0) halves[index] = sign | (exponent << 10) | (fraction >>> 13)
    else halves[index] = exponent < -10 ? sign : sign | ((fraction | 0x800000) >>> (14 - exponent))
  }
  return new Uint8Array(halves.buffer)
}
