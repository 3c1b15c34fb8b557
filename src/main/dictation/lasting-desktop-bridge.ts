import {
  DesktopBridgeClient,
  type DesktopCommand,
  type DictationDelivery,
  type ShortcutEvent,
} from '#main/desktop-bridge/client.ts';

const FIRST_PAUSE_MS = 250;
const LONGEST_PAUSE_MS = 60_000;
/** Whoever has run for so long has not failed at its start. */
const STEADY_MS = 10_000;

interface Callbacks {
  onShortcut: (event: ShortcutEvent) => void;
  onDelivery: (delivery: DictationDelivery) => void;
  /** The program has ended; whatever it had registered is gone. */
  onLost: (reason: Error) => void;
  /** Another run of it can be asked. */
  onFresh: () => void;
}

/** The desktop bridge of dictation, started anew whenever it has ended. What it was asked then is not asked again. */
export class LastingDesktopBridge {
  readonly #command: readonly [string, ...string[]];
  readonly #callbacks: Callbacks;
  #client: DesktopBridgeClient;
  #pause = FIRST_PAUSE_MS;
  #restart: NodeJS.Timeout | undefined;
  #closed = false;

  constructor(command: readonly [string, ...string[]], callbacks: Callbacks) {
    this.#command = command;
    this.#callbacks = callbacks;
    this.#client = this.#connect();
  }

  readonly request = <Result>(command: DesktopCommand): Promise<Result> => this.#client.request<Result>(command);

  close(): void {
    this.#closed = true;
    clearTimeout(this.#restart);
    this.#client.close();
  }

  #connect(): DesktopBridgeClient {
    const began = Date.now();
    const { onShortcut, onDelivery } = this.#callbacks;
    const client = new DesktopBridgeClient({ command: this.#command, onShortcut, onDelivery });
    void client.ended.then((reason) => {
      if (this.#closed) return;
      if (Date.now() - began > STEADY_MS) this.#pause = FIRST_PAUSE_MS;
      this.#restart = setTimeout(() => this.#callbacks.onFresh(), this.#pause);
      this.#pause = Math.min(this.#pause * 4, LONGEST_PAUSE_MS);
      this.#client = this.#connect();
      this.#callbacks.onLost(reason);
    });
    return client;
  }
}
