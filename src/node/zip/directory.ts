const ENTRY = 0x02014b50;
const ENTRY_SIZE = 46;
const END = 0x06054b50;
export const END_SIZE = 22;

/** How a file was packed. */
export const STORED = 0;
export const DEFLATED = 8;

/** Where the directory of an archive lies. Undefined when its last bytes are none. */
export const readEnd = (end: Buffer): { count: number; length: number; start: number } | undefined =>
  end.readUInt32LE(0) === END
    ? { count: end.readUInt16LE(10), length: end.readUInt32LE(12), start: end.readUInt32LE(16) }
    : undefined;

/** What the directory claims of a file. */
export interface Listed {
  title: Buffer;
  flags: number;
  method: number;
  sum: number;
  packed: number;
  size: number;
  /** Where the file begins, with its name once more. */
  at: number;
  /** Bytes that this takes in the directory, and how many of them are remarks. */
  length: number;
  remarks: number;
}

/** Ends early where the directory is damaged. */
export function* readDirectory(directory: Buffer, count: number): Generator<Listed> {
  for (let from = 0, left = count; left > 0; left--) {
    const entry = directory.subarray(from);
    if (entry.length < ENTRY_SIZE || entry.readUInt32LE(0) !== ENTRY) return;
    const nameEnd = ENTRY_SIZE + entry.readUInt16LE(28);
    const remarks = entry.readUInt16LE(30) + entry.readUInt16LE(32);
    const length = nameEnd + remarks;
    yield {
      title: entry.subarray(ENTRY_SIZE, nameEnd),
      flags: entry.readUInt16LE(8),
      method: entry.readUInt16LE(10),
      sum: entry.readUInt32LE(16),
      packed: entry.readUInt32LE(20),
      size: entry.readUInt32LE(24),
      at: entry.readUInt32LE(42),
      length,
      remarks,
    };
    from += length;
  }
}
