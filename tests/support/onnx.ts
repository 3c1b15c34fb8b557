/** Writes small ONNX models for tests, as their protocol buffers have it: each field is a number, a kind and its content. */

export const TYPES = { float: 1, int32: 6, int64: 7, bool: 9 } as const;
type Type = Exclude<keyof typeof TYPES, 'bool'>;
/**
 * A plain number becomes an integer attribute; a float has to come wrapped, since JavaScript can't
 * tell 1.0 from 1.
 */
type Attribute = number | readonly number[] | { float: number } | string;

/**
 * Seven bits to a byte, lowest first, with 128 added to every byte but the last: 300 gives 172 and
 * 2. Zero still gets one byte, and a fraction makes BigInt throw.
 */
function varint(value: number): Buffer {
  const bytes: number[] = [];
  // Wraps negative numbers to 64 bits, so -1 takes ten bytes. Unwrapped, the loop would stop after
  // one byte that reads as 127.
  let rest = BigInt.asUintN(64, BigInt(value));
  do {
    bytes.push(Number(rest & 127n) | (rest > 127n ? 128 : 0));
    rest >>= 7n;
  } while (rest > 0n);
  return Buffer.from(bytes);
}
/**
 * Kind 2 is content with its length in front, counted in UTF-8 bytes rather than characters.
 * Messages nest by passing one `field` as the content of another. Number 1 starts with the byte 1
 * << 3 | 2 = 10.
 */
const field = (number: number, content: Buffer | string) => {
  const bytes = Buffer.from(content as string);
  return Buffer.concat([varint((number << 3) | 2), varint(bytes.length), bytes]);
};
const int = (number: number, value: number) => Buffer.concat([varint(number << 3), varint(value)]);
const float = (number: number, value: number) => {
  const bytes = Buffer.alloc(4);
  bytes.writeFloatLE(value);
  return Buffer.concat([varint((number << 3) | 5), bytes]);
};

/**
 * Goes by way of `.buffer`, because Buffer.from on the typed array itself would squeeze each
 * number into one byte.
 */
const bytesOf = (type: Type, data: readonly number[]) =>
  Buffer.from(
    (type === 'float'
      ? Float32Array.from(data)
      : type === 'int32'
        ? Int32Array.from(data)
        : BigInt64Array.from(data.map((value) => BigInt(value)))
    ).buffer,
  );

function attribute(name: string, value: Attribute) {
  // Must agree with the field that is written beside it, as it tells the reader which one holds
  // the value.
  const kind = (number: number) => int(20, number);
  const content =
    typeof value === 'number'
      ? [int(3, value), kind(2)]
      : typeof value === 'string'
        ? [field(4, value), kind(3)]
        : 'float' in value
          ? [float(2, value.float), kind(1)]
          : [...value.map((one) => int(8, one)), kind(7)];
  return field(5, Buffer.concat([field(1, name), ...content]));
}

/** A constant. */
export const tensor = (name: string, type: Type, shape: readonly number[], data: readonly number[]): Buffer =>
  Buffer.concat([
    ...shape.map((size) => int(1, size)),
    int(2, TYPES[type]),
    field(8, name),
    field(9, bytesOf(type, data)),
  ]);

/** One step: `inputs` and `outputs` are names, apart by spaces. */
export const step = (
  kind: string,
  inputs: string,
  outputs: string,
  attributes: Record<string, Attribute> = {},
): Buffer =>
  Buffer.concat([
    ...inputs.split(' ').map((name) => field(1, name)),
    ...outputs.split(' ').map((name) => field(2, name)),
    field(4, kind),
    ...Object.entries(attributes).map(([name, value]) => attribute(name, value)),
  ]);

/** What comes in or goes out; a size of any length has a name. */
export const port = (name: string, type: Type, shape: readonly (number | string)[]): Buffer => {
  // Fixed and named sizes go into different fields. An empty shape is still written, which means a
  // scalar and not an unknown shape.
  const sizes = shape.map((size) => field(1, typeof size === 'number' ? int(1, size) : field(2, size)));
  const tensorType = Buffer.concat([int(1, TYPES[type]), field(2, Buffer.concat(sizes))]);
  return Buffer.concat([field(1, name), field(2, field(1, tensorType))]);
};

interface Graph {
  steps: readonly Buffer[];
  constants?: readonly Buffer[];
  inputs: readonly Buffer[];
  outputs: readonly Buffer[];
  facts?: Record<string, string | number>;
}

export function onnxModel({ steps, constants = [], inputs, outputs, facts = {} }: Graph): Buffer {
  // Repeated fields keep their order, and ONNX wants each step after those whose outputs it takes,
  // so `steps` must come sorted.
  const graph = Buffer.concat([
    ...steps.map((one) => field(1, one)),
    field(2, 'toy'),
    ...constants.map((one) => field(5, one)),
    ...inputs.map((one) => field(11, one)),
    ...outputs.map((one) => field(12, one)),
  ]);
  // Metadata holds only text, so a number such as 16000 is written as its digits.
  const entry = ([name, value]: [string, string | number]) =>
    field(14, Buffer.concat([field(1, name), field(2, String(value))]));
  return Buffer.concat([
    int(1, 8),
    field(7, graph),
    field(8, Buffer.concat([field(1, ''), int(2, 13)])),
    ...Object.entries(facts).map(entry),
  ]);
}
