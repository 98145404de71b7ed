/** What crosses a window's socket. Both ends use this file, so it relies on neither Node nor the DOM. */

export type PageMessage =
  | [kind: 'request' | 'control', id: number, channel: string, args: unknown[]]
  | [kind: 'message', id: 0, channel: string, args: unknown[]]

export type HostMessage =
  | [kind: 'answer', id: number, value: unknown]
  | [kind: 'failure', id: number, message: string]
  | [kind: 'event', channel: string, args: unknown[]]

/** Marks a value that JSON cannot say: `{ [TAG]: kind, value }`. */
const TAG = '$wire'
const DEEPEST = 500
const LENGTH_BYTES = 4

/**
 * The keys are the names that `Symbol.toStringTag` gives for these views, so `packSpecial` can
 * write them and `revive` can look them up. A kind that neither `revive` nor this table knows is
 * refused.
 */
const VIEWS = {
  Int8Array,
  Uint8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  DataView,
}

/** JSON text; or, when the value holds bytes, the text's length, the text, and then the bytes as they are. */
export function encode(message: unknown): string | Uint8Array<ArrayBuffer> {
  const blobs: Uint8Array[] = []
  const text = JSON.stringify(pack(message, blobs, 0))
  if (blobs.length === 0) return text

  const head = new TextEncoder().encode(text)
  const frame = new Uint8Array(blobs.reduce((sum, blob) => sum + blob.length, LENGTH_BYTES + head.length))
  // Counted in bytes of the encoded text, not in characters. A text of 30 bytes with one blob of 8
  // makes a frame of 4 + 30 + 8 = 42 bytes.
  new DataView(frame.buffer).setUint32(0, head.length)
  let offset = LENGTH_BYTES
  for (const part of [head, ...blobs]) {
    frame.set(part, offset)
    offset += part.length
  }
  return frame
}

export function decode(frame: string | Uint8Array): unknown {
  if (typeof frame === 'string') {
    // Without the mark in it the text is plain JSON and needs no second pass.
    return frame.includes(TAG) ? unpack(JSON.parse(frame), () => new ArrayBuffer(0)) : JSON.parse(frame)
  }
  let offset = LENGTH_BYTES + new DataView(frame.buffer, frame.byteOffset).getUint32(0)
  const packed = JSON.parse(new TextDecoder().decode(frame.subarray(LENGTH_BYTES, offset)))
  return unpack(packed, (length) => {
    offset += length
    // Copied, so that each buffer starts at 0 and ends with its own bytes. A `Float64Array` cannot
    // be built at an offset that is no multiple of 8, and a blob may start anywhere in the frame.
    return new Uint8Array(frame.subarray(offset - length, offset)).buffer
  })
}

const tagged = (kind: string, value?: unknown) => ({ [TAG]: kind, value })

function pack(value: unknown, blobs: Uint8Array[], depth: number): unknown {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return value
    case 'number':
      if (Object.is(value, -0)) return tagged('number', '-0')
      return Number.isFinite(value) ? value : tagged('number', String(value))
    case 'undefined':
      return tagged('undefined')
    case 'bigint':
      return tagged('bigint', String(value))
    case 'object':
      // Following a loop would never end, so depth serves as the test: an object nested more than
      // 500 levels down is refused, whether it loops or not.
      if (depth > DEEPEST) throw new Error('A value that contains itself cannot be sent')
      return value && packObject(value, blobs, depth + 1)
    default:
      throw new Error(`A ${typeof value} cannot be sent`)
  }
}

/** Plain data, which is nearly all of a long list, is handed on as it is: only what holds a marked value is copied. */
function packObject(value: object, blobs: Uint8Array[], depth: number): unknown {
  if (Array.isArray(value)) {
    let items: unknown[] = value
    // Goes by index, so a hole in the array is read as undefined and arrives as that. The array is
    // copied at the first item that needs a mark, and the sender's own one is not written to.
    for (let index = 0; index < value.length; index++) {
      const packed = pack(value[index], blobs, depth)
      if (packed === value[index]) continue
      if (items === value) items = [...value]
      items[index] = packed
    }
    return items
  }
  const isPlain = Object.getPrototypeOf(value) === Object.prototype
  const special = isPlain ? undefined : packSpecial(value, blobs, depth)
  if (special) return special
  // Sent as a list of entries, such an object cannot be mistaken for a mark, and "__proto__" is a
  // mere name in that list, not a key whose assignment would change the prototype.
  if (TAG in value || Object.hasOwn(value, '__proto__'))
    return tagged('Object', pack(Object.entries(value), blobs, depth))
  // An instance of a class is always copied, so that its `toJSON` has no say.
  let members = (isPlain ? value : { ...value }) as Record<string, unknown>
  for (const key in members) {
    const member = members[key]
    const packed = pack(member, blobs, depth)
    if (packed === member) continue
    if (members === value) members = { ...members }
    members[key] = packed
  }
  return members
}

function packSpecial(value: object, blobs: Uint8Array[], depth: number): object | undefined {
  const packInner = (inner: unknown) => pack(inner, blobs, depth)
  // An invalid date gives NaN here, which is marked as a number in its turn and revived before the
  // date is.
  if (value instanceof Date) return tagged('Date', packInner(value.getTime()))
  if (value instanceof Map) return tagged('Map', packInner([...value]))
  if (value instanceof Set) return tagged('Set', packInner([...value]))
  if (value instanceof RegExp) return tagged('RegExp', [value.source, value.flags])
  if (value instanceof Error) return tagged('Error', { name: value.name, message: value.message, stack: value.stack })
  if (value instanceof ArrayBuffer) {
    blobs.push(new Uint8Array(value))
    return tagged('ArrayBuffer', value.byteLength)
  }
  if (ArrayBuffer.isView(value)) {
    // Only the view's own part travels: `subarray(1, 3)` of four 16-bit numbers starts at byte 2
    // and sends 4 bytes.
    blobs.push(new Uint8Array(value.buffer, value.byteOffset, value.byteLength))
    return tagged(Reflect.get(value, Symbol.toStringTag), value.byteLength)
  }
  return undefined
}

/** Works in place. It meets the blobs in the order in which `pack` did. */
function unpack(packed: unknown, nextBlob: (length: number) => ArrayBuffer): unknown {
  if (typeof packed !== 'object' || packed === null) return packed
  if (Array.isArray(packed)) return packed.map((inner) => unpack(inner, nextBlob))
  const members = packed as Record<string, unknown>
  for (const key of Object.keys(members)) {
    if (typeof members[key] === 'object') members[key] = unpack(members[key], nextBlob)
  }
  // By now `value` has been unpacked itself, so a map is built from entries that already hold real
  // dates or sets.
  return TAG in members ? revive(String(members[TAG]), members.value as never, nextBlob) : members
}

function revive(kind: string, value: never, nextBlob: (length: number) => ArrayBuffer): unknown {
  switch (kind) {
    case 'undefined':
      return undefined
    case 'number':
      return Number(value)
    case 'bigint':
      return BigInt(value)
    case 'Date':
      return new Date(value)
    case 'Map':
      return new Map(value)
    case 'Set':
      return new Set(value)
    case 'RegExp':
      return new RegExp(value[0], value[1])
    case 'Error':
      // An instance of a subclass arrives as a plain `Error` that carries the old name, message
      // and stack.
      return Object.assign(new Error(), value)
    case 'Object':
      return Object.fromEntries(value)
    case 'ArrayBuffer':
      return nextBlob(value)
    default:
      // Looks at own keys only, so a kind such as "toString" does not find what objects inherit.
      if (!Object.hasOwn(VIEWS, kind)) throw new Error(`Unknown kind of value: ${kind}`)
      return Reflect.construct(VIEWS[kind as keyof typeof VIEWS], [nextBlob(value)])
  }
}
