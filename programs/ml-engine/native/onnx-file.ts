import { closeSync, existsSync, fstatSync, openSync, readSync } from 'node:fs'

// Field numbers of ONNX's protocol buffers.
const GRAPH = 7
const METADATA = 14
const KEY = 1
const VALUE = 2
/** From the graph to its first input's shape: input, type, tensor type, shape. */
const PATH_TO_INPUT_SHAPE = [11, 2, 1, 2]
const DIMENSION_VALUE = 1

const VARINT = 0
const BYTES = 2
const FIXED_SIZES: Record<number, number> = { 1: 8, 5: 4 }

interface Field {
  number: number
  /** The number in a varint field. */
  value: number
  start: number
  end: number
}

export interface OnnxFile {
  metadata: Map<string, string>
  /** The shape of the first input; 0 where a size is free. */
  inputShape(): number[]
}

/**
 * Reads a model's outline without its weights, and refuses a file that is missing or cut off.
 * This must come before loading: sherpa-onnx ends the process over some bad models and silently accepts others.
 */
export function readOnnxFile(path: string): OnnxFile {
  if (!existsSync(path)) throw new Error(`Model file not found: ${path}`)
  return withFields(path, (fieldsOf, textOf) => {
    const fields = fieldsOf()
    const graph = numbered(fields, GRAPH)
    if (!graph) throw damaged(path)
    const entries = fields.filter(({ number }) => number === METADATA).map(fieldsOf)
    return {
      metadata: new Map(entries.map((entry) => [textOf(numbered(entry, KEY)), textOf(numbered(entry, VALUE))])),
      inputShape: () => readInputShape(path, graph),
    }
  })
}

/** Bytes that add these entries to a model when appended to its file. Keys and values must be short. */
export function encodeMetadata(entries: Record<string, string | number>): Buffer {
  const field = (number: number, bytes: Buffer) =>
    Buffer.concat([Buffer.of((number << 3) | BYTES, bytes.length), bytes])
  return Buffer.concat(
    Object.entries(entries).map(([key, value]) =>
      field(METADATA, Buffer.concat([field(KEY, Buffer.from(key)), field(VALUE, Buffer.from(String(value)))])),
    ),
  )
}

const damaged = (path: string) => new Error(`Model file is damaged: ${path}`)
const numbered = (fields: Field[], wanted: number) => fields.find(({ number }) => number === wanted)

function readInputShape(path: string, graph: Field): number[] {
  return withFields(path, (fieldsOf) => {
    let fields = fieldsOf(graph)
    for (const number of PATH_TO_INPUT_SHAPE) {
      const field = numbered(fields, number)
      fields = field ? fieldsOf(field) : []
    }
    return fields.map((dimension) => numbered(fieldsOf(dimension), DIMENSION_VALUE)?.value ?? 0)
  })
}

function withFields<Result>(
  path: string,
  read: (fieldsOf: (message?: Field) => Field[], textOf: (field?: Field) => string) => Result,
): Result {
  const file = openSync(path, 'r')
  const bytesAt = (position: number, length: number) => {
    const bytes = Buffer.alloc(length)
    return bytes.subarray(0, readSync(file, bytes, 0, length, position))
  }

  function fieldsOf(message?: Field): Field[] {
    const end = message?.end ?? fstatSync(file).size
    let position = message?.start ?? 0
    const varint = () => {
      let value = 0
      for (const [index, byte] of bytesAt(position, 10).entries()) {
        value += (byte & 0x7f) * 128 ** index
        position++
        if (byte < 0x80) return value
      }
      throw damaged(path)
    }
    const fields: Field[] = []
    while (position < end) {
      const tag = varint()
      const wireType = tag % 8
      const value = wireType === VARINT ? varint() : 0
      const size = wireType === VARINT ? 0 : wireType === BYTES ? varint() : FIXED_SIZES[wireType]
      if (tag < 8 || size === undefined || position + size > end) throw damaged(path)
      fields.push({ number: Math.floor(tag / 8), value, start: position, end: position + size })
      position += size
    }
    return fields
  }

  try {
    return read(fieldsOf, (field) => (field ? bytesAt(field.start, field.end - field.start).toString() : ''))
  } finally {
    closeSync(file)
  }
}
