/**
 * Values as the desktop's message bus carries them, told apart by signatures such as "a{sv}". A variant is a pair of
 * signature and value; structures are arrays, dictionaries arrays of pairs.
 */
export type Variant = [signature: string, value: unknown];

/**
 * Boundaries in bytes at which values of a type start, all powers of two, as both `align` methods
 * need for their mask. Types not listed get 4, among them strings and arrays, which begin with a
 * four-byte length.
 */
const ALIGNMENT: Record<string, number> = { y: 1, g: 1, v: 1, n: 2, q: 2, x: 8, t: 8, d: 8, '(': 8, '{': 8 };
const alignmentOf = (type: string) => ALIGNMENT[type[0]!] ?? 4;

/** The complete types that stand one after the other in a signature. */
function splitSignature(signature: string): string[] {
  // "sa{sv}(ii)" comes apart into "s", "a{sv}" and "(ii)": each "a" stays with the element type
  // after it, and brackets are followed until the depth is back at 0.
  const types: string[] = [];
  for (let at = 0; at < signature.length;) {
    const start = at;
    while (signature[at] === 'a') at++;
    let depth = 0;
    do {
      if ('({'.includes(signature[at]!)) depth++;
      if (')}'.includes(signature[at]!)) depth--;
      at++;
    } while (depth > 0 && at < signature.length);
    types.push(signature.slice(start, at));
  }
  return types;
}

export class Writer {
  #buffer = Buffer.alloc(256);
  #length = 0;

  bytes(): Buffer {
    // A view of the filled part, not a copy: take it once the writing is done.
    return this.#buffer.subarray(0, this.#length);
  }

  align(to: number): void {
    // At length 13, aligning to 8 gives -13 & 7 = 3 more bytes, up to 16. They are zero, since the
    // buffer is allocated that way.
    this.#take(-this.#length & (to - 1));
  }

  all(signature: string, values: readonly unknown[]): this {
    for (const [at, type] of splitSignature(signature).entries()) this.one(type, values[at]);
    return this;
  }

  one(type: string, value: unknown): void {
    // Padding comes before every value, nested ones too. A variant then goes out as its signature
    // followed by its value, so ['s', 'x'] is written like the signature "gs".
    this.align(alignmentOf(type));
    if (type === 'y') this.#number(1, value as number);
    // Numbers below zero have the same bytes as very large ones.
    else if ('uib'.includes(type)) this.#number(4, Number(value) >>> 0);
    else if (type === 's' || type === 'o') this.#text(value as string, 'u');
    else if (type === 'g') this.#text(value as string, 'y');
    else if (type === 'v') this.all(`g${(value as Variant)[0]}`, value as Variant);
    else if (type[0] === 'a') this.#array(type.slice(1), value as unknown[]);
    else if (type[0] === '(' || type[0] === '{') this.all(type.slice(1, -1), value as unknown[]);
    else throw new TypeError(`No bus values of type ${type} are sent here`);
  }

  #number(size: number, value: number): void {
    // Must come before `#buffer` is used, as `#take` may replace the buffer with a larger one.
    const at = this.#take(size);
    this.#buffer.writeUIntLE(value, at, size);
  }

  #text(text: string, lengthType: 'u' | 'y'): void {
    const bytes = Buffer.from(`${text}\0`);
    // Counts bytes of UTF-8, not letters, and leaves out the closing zero: "é" has length 2 and
    // takes 3 bytes.
    this.one(lengthType, bytes.length - 1);
    const at = this.#take(bytes.length);
    bytes.copy(this.#buffer, at);
  }

  #array(type: string, items: unknown[]): void {
    // Keeps room for the length, which is known only after the items are written.
    const length = this.#take(4);
    // The length leaves this padding out, so `start` is taken after it. An empty array has the
    // padding as well.
    this.align(alignmentOf(type));
    const start = this.#length;
    for (const item of items) this.one(type, item);
    this.#buffer.writeUInt32LE(this.#length - start, length);
  }

  #take(size: number): number {
    const at = this.#length;
    this.#length += size;
    // Grows by the whole length needed, so one step is enough: 260 bytes in a buffer of 256 make
    // it 516.
    if (this.#length > this.#buffer.length) this.#buffer = Buffer.concat([this.#buffer, Buffer.alloc(this.#length)]);
    return at;
  }
}

export class Reader {
  readonly #buffer: Buffer;
  /**
   * Alignment counts from the start of the buffer, which therefore has to begin where a message or
   * its body does.
   */
  at = 0;

  constructor(buffer: Buffer) {
    this.#buffer = buffer;
  }

  all(signature: string): unknown[] {
    return splitSignature(signature).map((type) => this.one(type));
  }

  one(type: string): unknown {
    this.align(alignmentOf(type));
    if (type === 'y') return this.#buffer.readUInt8(this.#take(1));
    if (type === 'b') return this.#buffer.readUInt32LE(this.#take(4)) !== 0;
    if (type === 'u') return this.#buffer.readUInt32LE(this.#take(4));
    if (type === 'i') return this.#buffer.readInt32LE(this.#take(4));
    if (type === 'n' || type === 'q') return this.#buffer.readUInt16LE(this.#take(2));
    if (type === 'x' || type === 't') return this.#buffer.readBigInt64LE(this.#take(8));
    if (type === 'd') return this.#buffer.readDoubleLE(this.#take(8));
    if (type === 's' || type === 'o') return this.#text(this.one('u') as number);
    if (type === 'g') return this.#text(this.one('y') as number);
    // The inner call reads the signature and moves on to the value. Only the bare value is
    // returned, unlike the pair that `Writer` takes.
    if (type === 'v') return this.one(this.one('g') as string);
    if (type[0] === '(' || type[0] === '{') return this.all(type.slice(1, -1));
    if (type[0] !== 'a') throw new TypeError(`No bus values of type ${type} are read here`);
    const length = this.one('u') as number;
    this.align(alignmentOf(type[1]!));
    const items: unknown[] = [];
    // The length counts bytes, not items, and starts after the padding, so `end` is set only here.
    for (const end = this.at + length; this.at < end;) items.push(this.one(type.slice(1)));
    return items;
  }

  align(to: number): void {
    this.at += -this.at & (to - 1);
  }

  #text(length: number): string {
    // Steps over the closing zero too, which the returned text leaves out.
    const at = this.#take(length + 1);
    return this.#buffer.toString('utf8', at, at + length);
  }

  #take(size: number): number {
    this.at += size;
    return this.at - size;
  }
}
