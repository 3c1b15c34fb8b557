import { atMost } from '#node/at-most.ts';
import type { Display, Property, XEvent } from '#x11/display.ts';
import { numbersIn } from '#x11/display.ts';

/** Everything that lies on a clipboard, by the form in which a program can ask for it. */
export type Contents = Map<number, Property>;

/** Somebody has got something of what is offered, or the list of its forms. */
export interface Reading {
  requestor: number;
  /** By the server's clock; 0 from programs that don't say which moment's contents they want. */
  time: number;
  forms: boolean;
}

const NOTHING = 0;
const ATOM = 4;
const PROPERTY_CHANGE = 1 << 22;
/** More than this is handed over piece by piece: the server takes no request of 256 KB. */
const PIECE = 1 << 16;
/** A busy program answers late. Words may be waiting for it, though, which have a time limit of their own. */
const ANSWER_MS = 5000;
/** They ask the owner to do something, or tell of it; there is nothing in them to keep. */
const NO_CONTENTS = [
  'TARGETS',
  'MULTIPLE',
  'TIMESTAMP',
  'SAVE_TARGETS',
  'DELETE',
  'INSERT_PROPERTY',
  'INSERT_SELECTION',
];

/** One of the desktop's selections, such as the clipboard: read from other programs, or offered to them. */
export class Selection {
  readonly #display: Display;
  readonly #window: number;
  readonly #name: number;
  #offered: Contents | undefined;
  /** By the server's clock. */
  #since = 0;
  #onRead: (reading: Reading) => void = () => {};
  #isLate: (requestor: number) => boolean = () => false;

  private constructor(display: Display, window: number, name: number) {
    this.#display = display;
    this.#window = window;
    this.#name = name;
    display.onEvent((event) => {
      if (event.selection !== name) return;
      if (event.name === 'SelectionClear') this.#offered = undefined;
      if (event.name === 'SelectionRequest') this.#answer(event).catch(() => {});
    });
  }

  static async open(display: Display, name: string): Promise<Selection> {
    return new Selection(display, await display.createHiddenWindow(PROPERTY_CHANGE), await display.atom(name));
  }

  /** Undefined once another program has put something there. */
  get offered(): Contents | undefined {
    return this.#offered;
  }

  async offer(contents: Contents): Promise<void> {
    const now = await this.#now();
    this.#since = now;
    this.#offered = contents;
    await this.#display.ask('SetSelectionOwner', this.#window, this.#name, now);
  }

  /** The server tells the time only along with a change. */
  async #now(): Promise<number> {
    const mark = await this.#display.atom('ONDRELLE_TIME');
    const written = this.#next(
      ({ name, wid, atom }) => name === 'PropertyNotify' && wid === this.#window && atom === mark,
    );
    await this.#display.setProperty(this.#window, 'ONDRELLE_TIME', 'INTEGER', []);
    return (await written)?.time ?? 0;
  }

  async empty(): Promise<void> {
    this.#offered = undefined;
    await this.#display.ask('SetSelectionOwner', NOTHING, this.#name);
  }

  onRead(listener: (reading: Reading) => void): void {
    this.#onRead = listener;
  }

  /** Who comes for something that lay here before, though its request doesn't tell. */
  refuseLate(isLate: (requestor: number) => boolean): void {
    this.#isLate = isLate;
  }

  /** Undefined when nothing is there. Of a program that falls silent, as much as it has said. */
  async read(): Promise<Contents | undefined> {
    if (this.#offered) return this.#offered;
    if ((await this.#display.ask<number>('GetSelectionOwner', this.#name)) === NOTHING) return undefined;
    const without = await this.#display.atoms(NO_CONTENTS);
    const contents: Contents = new Map();
    try {
      const forms = numbersIn((await this.#convert(without[0]!))?.data);
      for (const form of forms.filter((one) => !without.includes(one))) {
        const value = await this.#convert(form);
        if (value) contents.set(form, value);
      }
    } catch {
      // Each further form would be waited for as long.
    }
    return contents.size > 0 ? contents : undefined;
  }

  /** Undefined when it is refused. Rejects when no answer comes. */
  async #convert(target: number): Promise<Property | undefined> {
    const [property, incremental] = await this.#display.atoms(['ONDRELLE_SELECTION', 'INCR']);
    const answered = this.#next(
      (event) => event.name === 'SelectionNotify' && event.requestor === this.#window && event.target === target,
    );
    await this.#display.ask('ConvertSelection', this.#window, this.#name, target, property);
    const answer = await answered;
    if (!answer) throw new Error('The program that offers the clipboard is silent');
    if (!answer.property) return undefined;
    const value = await this.#display.property(this.#window, property!);
    if (value?.type !== incremental) return value;
    const parts: Buffer[] = [];
    for (;;) {
      const written = this.#next(
        ({ name, atom, state }) => name === 'PropertyNotify' && atom === property && state === 0,
      );
      await this.#display.ask('DeleteProperty', this.#window, property);
      const part = (await written) && (await this.#display.property(this.#window, property!));
      if (!part) throw new Error('The program that offers the clipboard has fallen silent');
      if (part.data.length === 0) {
        await this.#display.ask('DeleteProperty', this.#window, property);
        return { ...part, data: Buffer.concat(parts) };
      }
      parts.push(part.data);
    }
  }

  /** Undefined when it doesn't come. */
  #next(matches: (event: XEvent) => boolean): Promise<XEvent | undefined> {
    return nextEvent(this.#display, matches);
  }

  async #answer({ requestor, target, property: asked, time }: XEvent): Promise<void> {
    const [targets] = await this.#display.atoms(['TARGETS']);
    // Old programs name no place for the answer.
    const property = asked || target;
    // A busy program comes late for what lay here when it was told to paste. The clock begins anew after some weeks.
    const late = time !== 0 && ((time - this.#since) | 0) < 0;
    const offered = late ? undefined : this.#offered;
    // The list of forms may be read ahead, for whenever the person pastes.
    const value =
      target === targets
        ? offered && { type: ATOM, format: 32, data: [targets!, ...offered.keys()] }
        : this.#isLate(requestor)
          ? undefined
          : offered?.get(target);
    const notify = (at: number) =>
      this.#display.ask('SendEvent', requestor, 0, 0, {
        name: 'SelectionNotify',
        time,
        requestor,
        selection: this.#name,
        target,
        property: at,
      });
    if (!value) return notify(NOTHING);
    const write = (data: Buffer | number[]) =>
      this.#display.ask('ChangeProperty', 0, requestor, property, value.type, value.format, data);
    if (value.data.length <= PIECE || !Buffer.isBuffer(value.data)) {
      await write(value.data);
      await notify(property);
    } else await this.#answerInPieces(requestor, property, value.data, write, () => notify(property));
    this.#onRead({ requestor, time, forms: target === targets });
  }

  async #answerInPieces(
    requestor: number,
    property: number,
    data: Buffer,
    write: (piece: Buffer) => Promise<void>,
    notify: () => Promise<void>,
  ): Promise<void> {
    const incremental = await this.#display.atom('INCR');
    const taken = () =>
      nextEvent(
        this.#display,
        ({ name, wid, atom, state }) =>
          name === 'PropertyNotify' && wid === requestor && atom === property && state === 1,
      );
    await this.#display.ask('ChangeWindowAttributes', requestor, { eventMask: PROPERTY_CHANGE });
    let ready = taken();
    await this.#display.ask('ChangeProperty', 0, requestor, property, incremental, 32, [data.length]);
    await notify();
    for (let at = 0; ; at += PIECE) {
      if (!(await ready)) return;
      ready = taken();
      await write(data.subarray(at, at + PIECE));
      // The empty piece at the end tells that this was all.
      if (at >= data.length) return;
    }
  }
}

async function nextEvent(display: Display, matches: (event: XEvent) => boolean): Promise<XEvent | undefined> {
  let off = () => {};
  const event = new Promise<XEvent>((resolve) => {
    off = display.onEvent((event) => matches(event) && resolve(event));
  });
  const found = await atMost(ANSWER_MS, event);
  off();
  return found;
}
