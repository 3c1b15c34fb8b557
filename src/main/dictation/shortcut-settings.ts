import * as v from 'valibot';
import type { JsonFile } from '#node/files/json-file.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { reasonOf } from '#shared/utils/known-failure.ts';
import { DEFAULT_SHORTCUT } from '#shared/utils/shortcut-accelerator.ts';
import { growing, ifSound } from '#shared/utils/stored.ts';
import type { ShortcutState } from '#shared/wire/desktop.ts';
import type { DesktopCommand } from '#main/desktop-bridge/client.ts';

const LONGEST = 100;
/** Another program has the keys; it may give them back. */
const RETRY_MS = 5000;

export type ShortcutMode = 'toggle' | 'hold';
export type DesktopRequest = <Result>(command: DesktopCommand) => Promise<Result>;

const acceleratorText = v.pipe(v.string(), v.nonEmpty(), v.maxLength(LONGEST));

/** What outlives the application. */
export const keptShortcut = growing({ accelerator: acceleratorText, chosenAt: ifSound(v.number()) });
type KeptShortcut = v.InferOutput<typeof keptShortcut>;

export function readShortcut(file: Pick<JsonFile<KeptShortcut | undefined>, 'read'>): KeptShortcut {
  const usual = { accelerator: DEFAULT_SHORTCUT };
  try {
    return file.read() ?? usual;
  } catch {
    return usual;
  }
}

const told = (error: unknown) => ({ error: (error as Error).message, reason: reasonOf(error) });

/** Which keys begin a dictation. They belong to the application only while dictation is on. */
export class ShortcutSettings {
  readonly #request: DesktopRequest;
  readonly #persist: (shortcut: KeptShortcut) => Promise<void>;
  readonly #onFailure: (error: unknown) => void;
  #current: ShortcutState;
  #chosenAt: number | undefined;
  /** What the desktop bridge has now. */
  #registered: string | null = null;
  #enabled = false;
  #mode: ShortcutMode = 'toggle';
  #synchronised = '';
  readonly #inTurn = createTurns();
  #retry: NodeJS.Timeout | undefined;
  #closed = false;

  constructor(
    request: DesktopRequest,
    persist: (shortcut: KeptShortcut) => Promise<void>,
    kept: KeptShortcut,
    /** Dictation is on, and its keys do nothing. */
    onFailure: (error: unknown) => void,
  ) {
    this.#request = request;
    this.#persist = persist;
    this.#onFailure = onFailure;
    this.#current = { accelerator: kept.accelerator, active: false };
    this.#chosenAt = kept.chosenAt;
  }

  get enabled(): boolean {
    return this.#enabled;
  }

  get mode(): ShortcutMode {
    return this.#mode;
  }

  getState(): ShortcutState {
    return { ...this.#current, ...(this.#chosenAt !== undefined && { chosenAt: this.#chosenAt }) };
  }

  synchronize(enabled: boolean, mode: ShortcutMode): Promise<ShortcutState> {
    return this.#inTurn(async () => {
      const pair = `${enabled} ${mode}`;
      if (pair === this.#synchronised) return this.getState();
      this.#synchronised = pair;
      this.#enabled = enabled;
      this.#mode = mode;
      return this.#follow();
    });
  }

  /** The desktop bridge has ended, and the keys with it. */
  lost(reason: Error): void {
    this.#registered = null;
    this.#current = { ...this.#current, active: false, ...(this.#enabled && told(reason)) };
  }

  /** A new desktop bridge knows of no shortcut yet. */
  restore(): Promise<ShortcutState> {
    return this.#inTurn(() => this.#follow());
  }

  set(accelerator: string): Promise<ShortcutState> {
    if (!v.is(acceleratorText, accelerator)) return Promise.reject(new Error('Invalid shortcut'));
    return this.#inTurn(async () => {
      const before = this.#registered;
      const chosenAt = accelerator === this.#current.accelerator ? this.#chosenAt : Date.now();
      await this.#register(accelerator);
      try {
        if (!this.#enabled) await this.#register(null);
        await this.#persist({ accelerator, chosenAt });
      } catch (error) {
        await this.#register(before).catch((failure: unknown) => {
          this.#current = { ...this.#current, active: false, ...told(failure) };
        });
        throw error;
      }
      this.#current = { accelerator, active: this.#enabled && this.#registered !== null };
      this.#chosenAt = chosenAt;
      return this.getState();
    });
  }

  /** Nothing is tried again from now on. */
  close(): void {
    this.#closed = true;
    clearTimeout(this.#retry);
  }

  async #follow(): Promise<ShortcutState> {
    const { accelerator } = this.#current;
    clearTimeout(this.#retry);
    try {
      await this.#register(this.#enabled ? accelerator : null);
      this.#current = { accelerator, active: this.#current.active };
    } catch (error) {
      // Every further try may fail alike.
      if (this.#current.error !== (error as Error).message) this.#onFailure(error);
      this.#current = { ...this.#current, ...told(error) };
      if (!this.#closed) this.#retry = setTimeout(() => void this.restore(), RETRY_MS).unref();
    }
    return this.getState();
  }

  async #register(accelerator: string | null): Promise<void> {
    if (accelerator === this.#registered) return;
    await this.#request({ method: 'set_shortcut', accelerator });
    this.#registered = accelerator;
    this.#current = { ...this.#current, active: accelerator !== null };
  }
}
