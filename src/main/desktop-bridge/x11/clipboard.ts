import { spawn } from 'node:child_process';
import { text as readText } from 'node:stream/consumers';
import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { atMost } from '#node/at-most.ts';
import { Display } from '#x11/display.ts';
import type { Outcome } from '../desktop.ts';
import type { Pressed } from './keyboard.ts';
import { BUSY_MS, Paste } from './paste.ts';
import { Selection, type Contents } from './selection.ts';
import type { Touches } from './touches.ts';

const TEXT_FORMS = ['UTF8_STRING', 'text/plain;charset=utf-8', 'text/plain', 'TEXT'];
const PASTED_MS = 1500;
/** The application ends this program soon after it has hung up. */
const HAND_OVER_MS = 900;
const LOOK_MS = 5;

const KEEP_CLIPBOARD = '--keep-clipboard';

/** Hands texts to other programs by way of the clipboard, and puts back what was there. */
export class Clipboard {
  readonly #display: Display;
  readonly #selection: Selection;
  /** What the person had copied, while a text of ours lies there in its place. */
  #before: { contents: Contents | undefined } | undefined;
  /** The last text pasted is no longer needed there. */
  #free = Promise.resolve();
  /** Another text waits for that. */
  #wanted = false;
  /** The program that has left its last paste, however long it had. It isn't waited for so long again. */
  #unwilling: number | undefined;
  /** The same, while another text lies there: newer programs would paste that once they wake, not what they were told to. */
  #late: number | undefined;
  /** The program that has read its last paste just once, so that nobody waits for more. */
  #readsOnce: number | undefined;

  private constructor(display: Display, selection: Selection, touches: Touches) {
    this.#display = display;
    this.#selection = selection;
    // Whoever wants to paste presses something first.
    selection.refuseLate((one) => this.#late !== undefined && !touches.any && display.sameProgram(one, this.#late));
  }

  /** "PRIMARY": what is selected at the moment, which can be pasted as well. */
  static async open(display: Display, name: 'CLIPBOARD' | 'PRIMARY', touches: Touches): Promise<Clipboard> {
    return new Clipboard(display, await Selection.open(display, name), touches);
  }

  async copy(text: string): Promise<void> {
    await this.#untilFree();
    this.#before = undefined;
    this.#late = this.#unwilling;
    await this.#selection.offer(await this.#textContents(text));
  }

  /** "copied": that program took nothing, and the text is left on the clipboard. "held": it wasn't asked to. */
  async paste(text: string, program: number, pressPaste: () => Promise<Pressed>): Promise<Outcome | 'held'> {
    await this.#untilFree();
    this.#late = undefined;
    // Somebody may have copied something since the last paste.
    if (!this.#selection.offered) this.#before = undefined;
    this.#before ??= { contents: await this.#selection.read() };
    await this.#selection.offer(await this.#textContents(text));
    const paste = new Paste(this.#readsOnce === program);
    this.#selection.onRead((reading) => {
      // Programs that keep a history of the clipboard ask too.
      if (this.#display.sameProgram(reading.requestor, program)) paste.onRead(reading);
    });
    if ((await pressPaste()) === 'held') {
      await this.putBack();
      return 'held';
    }
    const patience = this.#unwilling === program ? PASTED_MS : BUSY_MS;
    const pasted = await atMost(patience, paste.begun);
    this.#unwilling = pasted ? undefined : program;
    if (pasted) {
      this.#free = this.#leaveTo(paste, program).catch(() => {});
      return 'inserted';
    }
    this.#selection.onRead(() => {});
    this.#before = undefined;
    return 'copied';
  }

  async putBack(): Promise<void> {
    this.#selection.onRead(() => {});
    const before = this.#before;
    this.#before = undefined;
    if (!before || !this.#selection.offered) return;
    if (before.contents) await this.#selection.offer(before.contents);
    else await this.#selection.empty();
  }

  async #leaveTo(paste: Paste, program: number): Promise<void> {
    await paste.over;
    this.#readsOnce = paste.reads === 1 ? program : undefined;
    if (!this.#wanted) await this.putBack();
  }

  async #untilFree(): Promise<void> {
    this.#wanted = true;
    await this.#free;
    this.#wanted = false;
  }

  /** What lies on a clipboard goes with the program that offers it: another one takes it over. */
  async handOver(): Promise<void> {
    const contents = this.#selection.offered;
    if (!contents) return;
    const keeper = spawn(process.execPath, [process.argv[1]!, KEEP_CLIPBOARD], {
      detached: true,
      stdio: ['pipe', 'ignore', 'ignore'],
    });
    keeper.on('error', () => {});
    keeper.stdin.on('error', () => {});
    const forms = [...contents].map(([form, value]) => [form, { ...value, data: value.data.toString('base64') }]);
    keeper.stdin.end(JSON.stringify(forms));
    keeper.unref();
    for (const deadline = Date.now() + HAND_OVER_MS; this.#selection.offered && Date.now() < deadline;) {
      await sleep(LOOK_MS);
    }
  }

  async #textContents(text: string): Promise<Contents> {
    const forms = await this.#display.atoms(TEXT_FORMS);
    const [utf8] = forms;
    const data = Buffer.from(text);
    return new Map(forms.map((form) => [form, { type: form === forms[3] ? utf8! : form, format: 8, data }]));
  }
}

/** Offers what another program has left, until somebody copies something else or the desktop ends. */
export async function keepClipboard(input: Readable): Promise<void> {
  const forms = JSON.parse(await readText(input)) as [number, { type: number; format: number; data: string }][];
  const display = await Display.connect();
  const selection = await Selection.open(display, 'CLIPBOARD');
  const taken = new Promise<void>((resolve) => {
    display.onEvent(({ name }) => name === 'SelectionClear' && resolve());
  });
  await selection.offer(
    new Map(forms.map(([form, value]) => [form, { ...value, data: Buffer.from(value.data, 'base64') }])),
  );
  await Promise.race([taken, display.closed]);
}
