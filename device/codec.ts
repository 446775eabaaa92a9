/**
 * The encoding of values on the socket: exact for every plain value (64-bit integers, bytes, NaN, -0, undefined, a text
 * cut within a surrogate pair), and fast for large ones.
 *
 * A value is a row of steps (opcodes), cut into frames between the values it holds, so that a page that is sent 75,000
 * rows can paint in between. A frame is the length of its steps, the steps, and then the texts that they refer to,
 * joined into one. Bytes follow the step that announces them, unencoded, in frames of their own.
 */
export type Frame = Uint8Array<ArrayBuffer>

const step = {
  null: 0,
  undefined: 1,
  true: 2,
  false: 3,
  integer: 4,
  number: 5,
  bigint: 6,
  longBigint: 7,
  text: 8,
  bytes: 9,
  array: 10,
  object: 11,
  substitute: 12,
  /** This step stands for 0, and each higher one for the next integer. */
  smallInteger: 16,
} as const
const smallIntegers = 256 - step.smallInteger

/** Size of a frame: bytes of steps plus characters of texts. Only a single long text makes a frame larger. */
const frameLength = 64 * 1024
/** Size of a frame of binary data. Browsers receive the same data many times slower in larger frames. */
const partLength = 96 * 1024
const headerLength = 4
/** The largest text or binary value that crosses the socket. Larger data stays in files. */
export const maxValueBytes = 128 * 1024 * 1024
/** The header's flag for texts that UTF-8 can't represent, and that are written as JSON. */
const textsAsJson = 0x8000_0000

/** Cuts values into frames. */
export class Encoder {
  /** With room for one more step, as a full frame ends only after the step that has filled it. */
  readonly #steps = new DataView(new ArrayBuffer(frameLength + 64))
  #length = 0
  #texts = ''
  readonly #keys = new Map<string, number>()
  #frames: Frame[] = []

  /** Values that are not plain, such as functions, are replaced by what `substitute` returns for them. */
  encode(value: unknown, substitute: (value: unknown) => unknown = refuse): Frame[] {
    this.#length = 0
    this.#texts = ''
    this.#keys.clear()
    this.#frames = []
    this.#write(value, substitute)
    this.#endFrame()
    return this.#frames
  }

  #write(value: unknown, substitute: (value: unknown) => unknown): void {
    switch (typeof value) {
      case 'string':
        this.#byte(step.text)
        return this.#text(value)
      case 'number':
        return this.#number(value)
      case 'boolean':
        return this.#byte(value ? step.true : step.false)
      case 'undefined':
        return this.#byte(step.undefined)
      case 'bigint':
        return this.#bigint(value)
      case 'object':
        if (value === null) return this.#byte(step.null)
        if (Array.isArray(value)) {
          this.#byte(step.array)
          this.#count(value.length)
          for (const item of value) {
            this.#endFullFrame()
            this.#write(item, substitute)
          }
          return
        }
        if (value instanceof Uint8Array) return this.#bytes(value)
        if (isPlainObject(value)) {
          const keys = Object.keys(value)
          this.#byte(step.object)
          this.#count(keys.length)
          for (const key of keys) {
            this.#endFullFrame()
            this.#key(key)
            this.#write((value as Record<string, unknown>)[key], substitute)
          }
          return
        }
    }
    this.#byte(step.substitute)
    this.#write(substitute(value), refuse)
  }

  #byte(value: number): void {
    this.#steps.setUint8(this.#length++, value)
  }

  #count(value: number): void {
    this.#steps.setUint32(this.#length, value)
    this.#length += 4
  }

  #number(value: number): void {
    if (Object.is(value | 0, value)) {
      if (value >= 0 && value < smallIntegers) return this.#byte(step.smallInteger + value)
      this.#byte(step.integer)
      this.#steps.setInt32(this.#length, value)
      this.#length += 4
    } else {
      this.#byte(step.number)
      this.#steps.setFloat64(this.#length, value)
      this.#length += 8
    }
  }

  #bigint(value: bigint): void {
    if (BigInt.asIntN(64, value) === value) {
      this.#byte(step.bigint)
      this.#steps.setBigInt64(this.#length, value)
      this.#length += 8
    } else {
      this.#byte(step.longBigint)
      this.#text(String(value))
    }
  }

  #text(value: string): void {
    this.#count(value.length)
    this.#texts += value
  }

  /** Writes an object's key in full the first time, and as its number after that. */
  #key(key: string): void {
    const known = this.#keys.get(key)
    this.#count(known ?? this.#keys.size)
    if (known !== undefined) return
    this.#keys.set(key, this.#keys.size)
    this.#text(key)
  }

  #bytes(value: Uint8Array): void {
    checkLength(value.length)
    this.#byte(step.bytes)
    this.#count(value.length)
    this.#endFrame()
    for (let at = 0; at < value.length; at += partLength) {
      this.#frames.push((value as Frame).subarray(at, at + partLength))
    }
  }

  #endFullFrame(): void {
    if (this.#length + this.#texts.length > frameLength) this.#endFrame()
  }

  #endFrame(): void {
    const asJson = !this.#texts.isWellFormed()
    const texts = utf8.encode(asJson ? JSON.stringify(this.#texts) : this.#texts)
    const frame = new Uint8Array(headerLength + this.#length + texts.length)
    new DataView(frame.buffer).setUint32(0, this.#length + (asJson ? textsAsJson : 0))
    frame.set(new Uint8Array(this.#steps.buffer, 0, this.#length), headerLength)
    frame.set(texts, headerLength + this.#length)
    checkLength(frame.length)
    this.#frames.push(frame)
    this.#length = 0
    this.#texts = ''
  }
}

/** A value whose items are still being read. */
interface Unfinished {
  /** Undefined for a substitute, whose only item is the plain value in its place. */
  readonly container: unknown[] | Record<string, unknown> | undefined
  missing: number
  /** The key of the item that is being read, in an object. */
  key: string | undefined
}

/** Decodes values frame by frame. */
export class Decoder {
  readonly #receive: (value: unknown) => void
  readonly #revive: (substitute: unknown) => unknown
  #steps = new DataView(new ArrayBuffer(0))
  #at = 0
  #texts = ''
  #textAt = 0
  readonly #keys: string[] = []
  /** Containers that are being read, outermost first. */
  readonly #unfinished: Unfinished[] = []
  /** How much of a binary value is still to come. */
  #missingBytes = 0
  /** The binary value of which some parts have arrived. */
  #bytes: Frame | undefined

  /** Passes each decoded value to `receive`. `revive` turns the other side's substitutes back. */
  constructor(
    receive: (value: unknown) => void,
    revive: (substitute: unknown) => unknown = (plain) => plain,
  ) {
    this.#receive = receive
    this.#revive = revive
  }

  /** Throws when the frame is damaged. No later frame can be decoded then. */
  read(frame: Frame): void {
    if (this.#missingBytes > 0) return this.#readBytes(frame)
    const header = new DataView(frame.buffer, frame.byteOffset, headerLength).getUint32(0)
    const length = header % textsAsJson
    this.#steps = new DataView(frame.buffer, frame.byteOffset + headerLength, length)
    this.#at = 0
    const texts = utf8Reader.decode(frame.subarray(headerLength + length))
    this.#texts = header >= textsAsJson ? JSON.parse(texts) : texts
    this.#textAt = 0
    while (this.#at < length) {
      const parent = this.#unfinished.at(-1)
      if (parent?.key !== undefined) parent.key = this.#key()
      this.#readStep()
    }
  }

  #readBytes(part: Frame): void {
    // Most binary values come in one frame, and need no copy.
    if (part.length === this.#missingBytes && !this.#bytes) this.#bytes = part
    else {
      this.#bytes ??= new Uint8Array(this.#missingBytes)
      this.#bytes.set(part, this.#bytes.length - this.#missingBytes)
    }
    this.#missingBytes -= part.length
    if (this.#missingBytes > 0) return
    const whole = this.#bytes
    this.#bytes = undefined
    this.#place(whole)
  }

  #readStep(): void {
    const steps = this.#steps
    const code = steps.getUint8(this.#at++)
    if (code >= step.smallInteger) return this.#place(code - step.smallInteger)
    switch (code) {
      case step.null:
        return this.#place(null)
      case step.undefined:
        return this.#place(undefined)
      case step.true:
        return this.#place(true)
      case step.false:
        return this.#place(false)
      case step.integer:
        this.#at += 4
        return this.#place(steps.getInt32(this.#at - 4))
      case step.number:
        this.#at += 8
        return this.#place(steps.getFloat64(this.#at - 8))
      case step.bigint:
        this.#at += 8
        return this.#place(steps.getBigInt64(this.#at - 8))
      case step.longBigint:
        return this.#place(BigInt(this.#text()))
      case step.text:
        return this.#place(this.#text())
      case step.bytes:
        this.#missingBytes = checkLength(this.#count())
        if (this.#missingBytes === 0) this.#place(new Uint8Array())
        return
      case step.array:
        return this.#begin([], this.#count())
      case step.object:
        return this.#begin({}, this.#count())
      case step.substitute:
        return this.#begin(undefined, 1)
      default:
        throw new RangeError('Damaged message')
    }
  }

  #begin(container: Unfinished['container'], missing: number): void {
    if (missing === 0) return this.#place(container)
    const key = container && !Array.isArray(container) ? '' : undefined
    this.#unfinished.push({ container, missing, key })
  }

  /** Adds a decoded value to its container, and each container that this completes to the next outer one. */
  #place(item: unknown): void {
    let value = item
    for (;;) {
      const parent = this.#unfinished.at(-1)
      if (!parent) {
        this.#keys.length = 0
        return this.#receive(value)
      }
      const { container, key } = parent
      if (container === undefined) value = this.#revive(value)
      else {
        if (Array.isArray(container)) container.push(value)
        else setOwn(container, key as string, value)
        if (--parent.missing > 0) return
        value = container
      }
      this.#unfinished.pop()
    }
  }

  #count(): number {
    this.#at += 4
    return this.#steps.getUint32(this.#at - 4)
  }

  #text(): string {
    const start = this.#textAt
    this.#textAt += this.#count()
    return this.#texts.slice(start, this.#textAt)
  }

  #key(): string {
    const number = this.#count()
    return (this.#keys[number] ??= this.#text())
  }
}

/** Also sets "__proto__" as an ordinary key, which an assignment wouldn't. */
function setOwn(target: Record<string, unknown>, key: string, value: unknown): void {
  if (key !== '__proto__') target[key] = value
  else
    Object.defineProperty(target, key, {
      value,
      enumerable: true,
      configurable: true,
      writable: true,
    })
}

const utf8 = new TextEncoder()
const utf8Reader = new TextDecoder('utf-8', { ignoreBOM: true, fatal: true })

function checkLength(length: number): number {
  if (length > maxValueBytes) throw new RangeError('Too large for a message')
  return length
}

function isPlainObject(value: object): boolean {
  const prototype = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}

function refuse(value: unknown): never {
  throw new TypeError(
    `Only plain values cross the channel, not ${Object.prototype.toString.call(value)}`,
  )
}
