import type { JsonFile } from '#main/files/json-file.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { DEFAULT_SHORTCUT } from '#shared/utils/shortcut-accelerator.ts';
import type { ShortcutState } from '#shared/wire/desktop.ts';
import type { NativeCommand } from '#main/desktop-bridge/client.ts';

const LONGEST = 100;
/** Another program has the keys; it may give them back. */
const RETRY_MS = 5000;

export type ShortcutMode = 'toggle' | 'hold';
export type NativeRequest = <Result>(command: NativeCommand) => Promise<Result>;

const isAccelerator = (value: unknown): value is string =>
  typeof value === 'string' && value !== '' && value.length <= LONGEST;

export function readShortcut(file: Pick<JsonFile, 'read'>): string {
  try {
    const { accelerator } = file.read() as { accelerator: unknown };
    return isAccelerator(accelerator) ? accelerator : DEFAULT_SHORTCUT;
  } catch {
    return DEFAULT_SHORTCUT;
  }
}

/** Which keys begin a dictation. They belong to the application only while dictation is on. */
export class ShortcutSettings {
  readonly #request: NativeRequest;
  readonly #persist: (accelerator: string) => Promise<void>;
  #current: ShortcutState;
  /** What the native program has now. */
  #registered: string | null = null;
  #enabled = false;
  #mode: ShortcutMode = 'toggle';
  #synchronised = '';
  readonly #inTurn = createTurns();
  #retry: NodeJS.Timeout | undefined;
  #closed = false;

  constructor(request: NativeRequest, persist: (accelerator: string) => Promise<void>, accelerator: string) {
    this.#request = request;
    this.#persist = persist;
    this.#current = { accelerator, active: false };
  }

  get enabled(): boolean {
    return this.#enabled;
  }

  get mode(): ShortcutMode {
    return this.#mode;
  }

  getState(): ShortcutState {
    return { ...this.#current };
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

  /** The native program has ended, and the keys with it. */
  lost(reason: Error): void {
    this.#registered = null;
    this.#current = { ...this.#current, active: false, ...(this.#enabled && { error: String(reason) }) };
  }

  /** A new native program knows of no shortcut yet. */
  restore(): Promise<ShortcutState> {
    return this.#inTurn(() => this.#follow());
  }

  set(accelerator: string): Promise<ShortcutState> {
    if (!isAccelerator(accelerator)) return Promise.reject(new Error('Invalid shortcut'));
    return this.#inTurn(async () => {
      const before = this.#registered;
      await this.#register(accelerator);
      try {
        if (!this.#enabled) await this.#register(null);
        await this.#persist(accelerator);
      } catch (error) {
        await this.#register(before).catch((failure: unknown) => {
          this.#current = { ...this.#current, active: false, error: String(failure) };
        });
        throw error;
      }
      this.#current = { accelerator, active: this.#enabled && this.#registered !== null };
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
      this.#current = { ...this.#current, error: String(error) };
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
