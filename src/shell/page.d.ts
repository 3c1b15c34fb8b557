/** What the bridge script finds in the page, before any script of the page has run. */
interface PageTransport {
  /** Rejects with the message of the host's error. */
  invoke(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  on(channel: string, listener: (...payload: unknown[]) => void): () => void;
  /** Puts a value into the page's global scope; the page can neither change nor replace it. */
  expose(name: string, value: object): void;
  readonly constants: {
    readonly version: string;
    readonly platform: string;
    readonly dev: boolean;
    readonly accountNames: readonly string[];
  };
}

declare const pageTransport: PageTransport;
