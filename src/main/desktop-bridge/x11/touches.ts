import type { InputDevices } from 'x11';
import type { Display, XEvent } from '#x11/display.ts';

/** Those above scroll. */
const MOST_BUTTONS = 3;

/** Knows whether the person has pressed a key or a button since words were written; the dictation key doesn't count. */
export class Touches {
  readonly #display: Display;
  readonly #devices: InputDevices;
  #modifiers = new Set<number>();
  #times = new Set<number>();

  private constructor(display: Display, devices: InputDevices) {
    this.#display = display;
    this.#devices = devices;
    display.onEvent((event) => this.#receive(event));
  }

  static async open(display: Display): Promise<Touches> {
    return new Touches(display, await display.extension('xinput'));
  }

  get any(): boolean {
    return this.#times.size > 0;
  }

  /** Everything this program itself has pressed is over by then. */
  async forget(): Promise<void> {
    this.#modifiers = new Set((await this.#display.ask<number[][]>('GetModifierMapping')).flat());
    this.#times.clear();
    this.#watch(['RawKeyPress', 'RawButtonPress']);
  }

  #watch(mask: string[]): void {
    this.#devices.XISelectEvents(this.#display.root, { deviceId: this.#devices.AllMasterDevices, mask });
  }

  #receive({ name, time, detail }: XEvent): void {
    // Only the dictation key arrives as one; the devices have told of it at the same time.
    if (name === 'KeyPress') this.#times.delete(time);
    const isKey = name === 'XIRawKeyPress' && !this.#modifiers.has(detail);
    if (!isKey && !(name === 'XIRawButtonPress' && detail <= MOST_BUTTONS)) return;
    this.#times.add(time);
    // One may still turn out to be the dictation key. Of more, nobody has to know.
    if (this.#times.size > 1) this.#watch([]);
  }
}
