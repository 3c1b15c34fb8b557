import { setTimeout as sleep } from 'node:timers/promises';
import type { Display } from '#x11/display.ts';
import { Selection, type Contents } from './selection.ts';

const TEXT_FORMS = ['UTF8_STRING', 'text/plain;charset=utf-8', 'text/plain', 'TEXT'];
const PASTED_MS = 1500;
/** A program may ask more than once while it pastes. */
const QUIET_MS = 300;

/** Hands texts to other programs by way of the clipboard, and puts back what was there. */
export class Clipboard {
  readonly #display: Display;
  readonly #selection: Selection;
  /** What the person had copied, while a text of ours lies there in its place. */
  #before: { contents: Contents | undefined } | undefined;
  #puttingBack: NodeJS.Timeout | undefined;

  private constructor(display: Display, selection: Selection) {
    this.#display = display;
    this.#selection = selection;
  }

  static async open(display: Display): Promise<Clipboard> {
    return new Clipboard(display, await Selection.open(display, 'CLIPBOARD'));
  }

  async copy(text: string): Promise<void> {
    clearTimeout(this.#puttingBack);
    this.#before = undefined;
    await this.#selection.offer(await this.#textContents(text));
  }

  /** False: that program took nothing, and the text is left on the clipboard. */
  async paste(text: string, program: number, pressPaste: () => Promise<void>): Promise<boolean> {
    clearTimeout(this.#puttingBack);
    // Somebody may have copied something since the last paste.
    if (!this.#selection.offered) this.#before = undefined;
    this.#before ??= { contents: await this.#selection.read() };
    await this.#selection.offer(await this.#textContents(text));
    const taken = new Promise<true>((resolve) => {
      // Programs that keep a history of the clipboard ask too.
      this.#selection.onTaken((requestor) => {
        if (!this.#display.sameProgram(requestor, program)) return;
        resolve(true);
        clearTimeout(this.#puttingBack);
        this.#puttingBack = setTimeout(() => void this.putBack().catch(() => {}), QUIET_MS);
      });
    });
    await pressPaste();
    if (await Promise.race([taken, sleep(PASTED_MS, false)])) return true;
    this.#selection.onTaken(() => {});
    this.#before = undefined;
    return false;
  }

  async putBack(): Promise<void> {
    clearTimeout(this.#puttingBack);
    this.#selection.onTaken(() => {});
    const before = this.#before;
    this.#before = undefined;
    if (!before || !this.#selection.offered) return;
    if (before.contents) await this.#selection.offer(before.contents);
    else await this.#selection.empty();
  }

  async #textContents(text: string): Promise<Contents> {
    const forms = await this.#display.atoms(TEXT_FORMS);
    const [utf8] = forms;
    const data = Buffer.from(text);
    return new Map(forms.map((form) => [form, { type: form === forms[3] ? utf8! : form, format: 8, data }]));
  }
}
