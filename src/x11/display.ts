import x11, { type Extensions, type XClient, type XDisplay } from 'x11';

export interface XEvent {
  name: string;
  wid: number;
  time: number;
  keycode: number;
  /** The key and the device, where devices themselves tell of it. */
  detail: number;
  deviceId: number;
  sourceId: number;
  /** The held modifiers and buttons before a key event. */
  buttons: number;
  owner: number;
  requestor: number;
  selection: number;
  target: number;
  property: number;
  atom: number;
  /** Of a property: 0 written, 1 removed. */
  state: number;
}
export interface Property {
  type: number;
  format: number;
  data: Buffer;
}

/** Longer properties come in several answers. */
const PIECE = 1 << 16;
const ANY_TYPE = 0;
const CURRENT_TIME = 0;

/** A connection to the X server that draws this user's desktop. */
export class Display {
  readonly root: number;
  readonly keycodes: { least: number; most: number };
  /** The connection is lost, with everything that was asked of the server for it. */
  readonly closed: Promise<void>;
  readonly #client: XClient;
  readonly #ownIds: number;

  private constructor(display: XDisplay) {
    this.#client = display.client;
    // The library keeps one table for all connections, but each server gives its own numbers: after a new login, or beside
    // another one, a property would be looked for under a name that isn't its own.
    this.#client.atoms = { ...this.#client.atoms };
    this.#ownIds = display.resource_mask;
    this.root = display.screen[0]!.root;
    this.keycodes = { least: display.min_keycode, most: display.max_keycode };
    this.closed = new Promise((resolve) => this.#client.once('end', resolve));
  }

  static connect(name = process.env['DISPLAY']): Promise<Display> {
    if (!name) return Promise.reject(new Error('This desktop has no X server'));
    return new Promise((resolve, reject) => {
      const client = x11.createClient({ display: name, shm: false }, (error, display) => {
        if (error) reject(error);
        else resolve(new Display(display));
      });
      // Windows of other programs go at any time; whoever waits for an answer hears of it there.
      client.on('error', reject);
    });
  }

  close(): void {
    this.#client.terminate();
  }

  /** A request of the protocol, by its own name. Resolves with its answer, or once the server has done it. */
  ask<Answer = void>(request: string, ...args: unknown[]): Promise<Answer> {
    return new Promise((resolve, reject) => {
      const answered = (error: Error | null | undefined, answer: Answer) => {
        if (error) reject(error);
        else resolve(answer);
        return true;
      };
      (this.#client[request] as (...given: unknown[]) => void)(...args, answered);
    });
  }

  extension<Name extends keyof Extensions>(name: Name): Promise<Extensions[Name]> {
    return new Promise((resolve, reject) => {
      this.#client.require(name, (error, extension) => (error ? reject(error) : resolve(extension)));
    });
  }

  onEvent(listener: (event: XEvent) => void): () => void {
    this.#client.on('event', listener);
    return () => void this.#client.off('event', listener);
  }

  /** The server is asked once for each. */
  atom(name: string): Promise<number> {
    return this.ask('InternAtom', false, name);
  }

  atoms(names: readonly string[]): Promise<number[]> {
    return Promise.all(names.map((name) => this.atom(name)));
  }

  /** A window that nobody sees, for what needs one. */
  async createHiddenWindow(eventMask: number): Promise<number> {
    const window = this.#client.AllocID();
    await this.ask('CreateWindow', window, this.root, -10, -10, 1, 1, 0, 0, 0, 0, {
      eventMask,
      overrideRedirect: true,
    });
    return window;
  }

  exists(window: number): Promise<boolean> {
    return this.ask('GetGeometry', window).then(
      () => true,
      () => false,
    );
  }

  /** Undefined where the window has no such property, or has gone. */
  async property(window: number, name: number | string): Promise<Property | undefined> {
    const atom = typeof name === 'string' ? await this.atom(name) : name;
    const parts: Buffer[] = [];
    try {
      for (;;) {
        const at = parts.length * PIECE;
        type Piece = Property & { bytesAfter: number };
        const piece = await this.ask<Piece>('GetProperty', 0, window, atom, ANY_TYPE, at, PIECE);
        if (piece.type === 0) return undefined;
        parts.push(piece.data);
        if (piece.bytesAfter === 0) return { type: piece.type, format: piece.format, data: Buffer.concat(parts) };
      }
    } catch {
      return undefined;
    }
  }

  /** The numbers that a property holds, such as atoms or windows. */
  async numbers(window: number, name: number | string): Promise<number[]> {
    return numbersIn((await this.property(window, name))?.data);
  }

  async setProperty(window: number, name: string, type: string, values: number[] | Buffer): Promise<void> {
    const [atom, typeAtom] = await this.atoms([name, type]);
    await this.ask('ChangeProperty', 0, window, atom, typeAtom, Array.isArray(values) ? 32 : 8, values);
  }

  /** Asks the window manager for something around one of its windows. */
  async tellManager(window: number, message: string, data: number[]): Promise<void> {
    await this.ask('SendClientMessage', this.root, window, await this.atom(message), 32, data);
  }

  /** Until this is done the server serves no other program, so it has to be short. Devices still act meanwhile. */
  async alone<Result>(work: () => Promise<Result>): Promise<Result> {
    const grabbed = this.ask('GrabServer');
    try {
      return await work();
    } finally {
      await Promise.all([grabbed, this.ask('UngrabServer')]);
    }
  }

  /** Those of these keys that are down. */
  async keysDown(keycodes: readonly number[]): Promise<number[]> {
    const down = await this.ask<Buffer>('QueryKeymap');
    return keycodes.filter((keycode) => down[keycode >> 3]! & (1 << (keycode & 7)));
  }

  async activeWindow(): Promise<number> {
    const [window = 0] = await this.numbers(this.root, '_NET_ACTIVE_WINDOW');
    return window;
  }

  /** The monitors, side by side. */
  async screens(): Promise<{ x: number; y: number; width: number; height: number }[]> {
    const screens = await this.extension('xinerama');
    return new Promise((resolve, reject) => {
      screens.QueryScreens((error, found) => (error ? reject(error) : resolve(found)));
    });
  }

  /** The window manager brings the window forward and gives it the keyboard. */
  activate(window: number): Promise<void> {
    const FROM_A_PAGER = 2;
    return this.tellManager(window, '_NET_ACTIVE_WINDOW', [FROM_A_PAGER, CURRENT_TIME, 0, 0, 0]);
  }

  /** Both belong to one program's connection. */
  sameProgram(one: number, other: number): boolean {
    return (one & ~this.#ownIds) === (other & ~this.#ownIds);
  }
}

export function numbersIn(data: Buffer | undefined): number[] {
  return Array.from({ length: (data?.length ?? 0) >> 2 }, (_, at) => data!.readUInt32LE(at * 4));
}
