/**
 * Runs a WebAssembly program that was made for a system with files. It gets these few in memory alone, so that nothing of
 * a text touches the disk.
 */
export async function runProgram(
  program: WebAssembly.Module,
  args: readonly string[],
  given: Readonly<Record<string, string>>,
) {
  // One instance serves a single run: its files, descriptors and collected output start fresh
  // here.
  const system = new System(args, given);
  const { exports } = await WebAssembly.instantiate(program, { wasi_snapshot_preview1: system.calls });
  // The calls reach the program through this memory, which exists only once the program is
  // instantiated. So it has to be set before `_start`, or the first call would find none.
  system.memory = exports['memory'] as WebAssembly.Memory;
  try {
    (exports['_start'] as () => void)();
  } catch (error) {
    // Leaving through `proc_exit` counts as a normal end, whatever exit code the program gave.
    // Anything else, such as a trap, goes on to the caller.
    if (!(error instanceof Ended)) throw error;
  }
  // `read` still works after the run, since the files live in `system` and not in the program's
  // memory.
  return { read: system.read, said: system.said, complaint: system.complaint };
}

/** How a program leaves its work, wherever it is. */
class Ended extends Error {}

/**
 * `at` is the offset in bytes of the next read or write. Content is looked up by name each time,
 * so two descriptors of one file share its bytes but not their place.
 */
interface OpenFile {
  name: string;
  at: number;
}

const OK = 0;
const NOT_OPEN = 8;
const MISSING = 44;
const [WORDS, ERRORS, FOLDER] = [1, 2, 3];
const REGULAR_FILE = 4;
const A_FOLDER = 3;
const CREATE = 1;
const EMPTY = 8;

class System {
  memory!: WebAssembly.Memory;
  said = '';
  complaint = '';
  readonly #args: readonly Uint8Array[];
  /**
   * `bytes` may be larger than the file; only the first `length` of them belong to it.
   */
  readonly #files = new Map<string, { bytes: Uint8Array; length: number }>();
  readonly #open = new Map<number, OpenFile>();
  /**
   * Numbers for opened files begin at 4, so they never collide with the two outputs and the
   * folder.
   */
  #next = FOLDER + 1;

  constructor(args: readonly string[], given: Readonly<Record<string, string>>) {
    // The closing zero is part of each argument, so the sizes told in `args_sizes_get` already
    // have room for it.
    this.#args = args.map((arg) => new TextEncoder().encode(`${arg}\0`));
    for (const [name, text] of Object.entries(given)) {
      const bytes = new TextEncoder().encode(text);
      this.#files.set(name, { bytes, length: bytes.length });
    }
  }

  /**
   * Gives a view and no copy, without the spare room behind the content; undefined for a name that
   * was neither given nor created.
   */
  read = (name: string): Uint8Array | undefined => {
    const file = this.#files.get(name);
    return file?.bytes.subarray(0, file.length);
  };

  /**
   * Made anew each time, because memory that grows gets another buffer and leaves views of the old
   * one useless.
   */
  get #view() {
    return new DataView(this.memory.buffer);
  }

  /**
   * Writes 32-bit little-endian numbers one after another. It returns `OK` so that a call can end
   * with it; a 64-bit value takes two numbers, the low half first.
   */
  #put(at: number, ...numbers: readonly number[]) {
    for (const [i, number] of numbers.entries()) this.#view.setUint32(at + i * 4, number, true);
    return OK;
  }

  #bytes = (at: number, length: number) => new Uint8Array(this.memory.buffer, at, length);

  /** The pieces of memory that a call reads into or writes from. */
  *#pieces(list: number, count: number) {
    // Each entry has eight bytes: an address, then a length.
    for (let i = 0; i < count; i++)
      yield this.#bytes(this.#view.getUint32(list + i * 8, true), this.#view.getUint32(list + i * 8 + 4, true));
  }

  #write(file: OpenFile, piece: Uint8Array) {
    const content = this.#files.get(file.name)!;
    const end = file.at + piece.length;
    // Twice the needed size keeps many small writes from copying each time: 100 bytes into an
    // empty file make room for 200, so the next 100 fit.
    if (end > content.bytes.length) {
      const larger = new Uint8Array(end * 2);
      larger.set(content.bytes);
      content.bytes = larger;
    }
    content.bytes.set(piece, file.at);
    // Writing over the middle of a file must not shorten it.
    content.length = Math.max(content.length, end);
    file.at = end;
  }

  readonly calls = {
    args_sizes_get: (count: number, size: number) => {
      this.#put(count, this.#args.length);
      return this.#put(
        size,
        this.#args.reduce((sum, { length }) => sum + length, 0),
      );
    },
    args_get: (list: number, texts: number) => {
      let at = texts;
      for (const [i, arg] of this.#args.entries()) {
        this.#put(list + i * 4, at);
        this.#bytes(at, arg.length).set(arg);
        at += arg.length;
      }
      return OK;
    },
    /** Always the same moment, so that a text always sounds the same. */
    clock_time_get: (_clock: number, _precision: bigint, time: number) => this.#put(time, 0, 0),
    proc_exit: () => {
      throw new Ended();
    },
    // One folder is offered, with a name one byte long; the refusal for any other number tells the
    // program to stop asking.
    fd_prestat_get: (folder: number, about: number) => (folder === FOLDER ? this.#put(about, 0, 1) : NOT_OPEN),
    fd_prestat_dir_name: (_folder: number, name: number) => {
      // The folder is called `/`, and this one byte must agree with the length told above.
      this.#bytes(name, 1).set([47]);
      return OK;
    },
    fd_fdstat_get: (fd: number, about: number) => {
      this.#bytes(about, 24).fill(0);
      this.#bytes(about, 1).set([fd === FOLDER ? A_FOLDER : REGULAR_FILE]);
      // It may do everything.
      this.#bytes(about + 8, 16).fill(0xff);
      return OK;
    },
    fd_fdstat_set_flags: () => OK,
    path_open: (
      _folder: number,
      _links: number,
      path: number,
      length: number,
      how: number,
      _rights: bigint,
      _inherited: bigint,
      _flags: number,
      opened: number,
    ) => {
      const name = Buffer.from(this.#bytes(path, length)).toString();
      if (!this.#files.has(name) && !(how & CREATE)) return MISSING;
      // Emptying puts a new entry under the same name, so descriptors opened earlier see the
      // emptied file too.
      if (!this.#files.has(name) || how & EMPTY) this.#files.set(name, { bytes: new Uint8Array(), length: 0 });
      this.#open.set(this.#next, { name, at: 0 });
      return this.#put(opened, this.#next++);
    },
    // Only the descriptor goes; the content stays for `read` after the run.
    fd_close: (fd: number) => (this.#open.delete(fd) ? OK : NOT_OPEN),
    fd_seek: (fd: number, offset: bigint, from: number, now: number) => {
      const file = this.#open.get(fd);
      if (!file) return NOT_OPEN;
      // `from` picks the base: 0 the start, 1 the present place, 2 the end. In a file of 100
      // bytes, -10 from the end leads to 90.
      file.at = Number(offset) + [0, file.at, this.#files.get(file.name)!.length][from]!;
      return this.#put(now, file.at, 0);
    },
    fd_read: (fd: number, list: number, count: number, done: number) => {
      const file = this.#open.get(fd);
      if (!file) return NOT_OPEN;
      const start = file.at;
      for (const piece of this.#pieces(list, count)) {
        // At the end of the file the part is empty and the count stays 0, which a program takes
        // for the end. Ten bytes read into two pieces of eight fill 8 and 2.
        const part = this.read(file.name)!.subarray(file.at, file.at + piece.length);
        piece.set(part);
        file.at += part.length;
      }
      return this.#put(done, file.at - start);
    },
    fd_write: (fd: number, list: number, count: number, done: number) => {
      const file = this.#open.get(fd);
      let written = 0;
      for (const piece of this.#pieces(list, count)) {
        if (file) this.#write(file, piece);
        else if (fd === WORDS) this.said += Buffer.from(piece).toString();
        else if (fd === ERRORS) this.complaint += Buffer.from(piece).toString();
        written += piece.length;
      }
      return this.#put(done, written);
    },
  };
}
