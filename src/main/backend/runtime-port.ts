import type { SetupFacts } from './setup-facts.ts';

/** What the supervisor needs of the runtime that an installed application makes for its backend. */
export interface BackendRuntime {
  /** For the status, in whatever stage the backend is. */
  facts(): SetupFacts;
  /** The project in which the backend can be started. Undefined: there is none, and the stage says what to do. */
  prepare(attempt: AbortSignal): Promise<string | undefined>;
  /**
   * The attempt to which an installation belonged was given up. Settles when its programs have ended; false when they
   * won't.
   */
  letGo(why: 'restart' | 'quit'): Promise<boolean>;
  /** Once, for a backend that died while it loaded its own packages. True: the runtime is being mended. */
  repair(): boolean;
}
