import type { SetupFacts } from './setup-facts.ts';
import type { SpawnPlan } from './spawn-plan.ts';

/** What the supervisor needs of the runtime in which an installed application runs its backend. */
export interface BackendRuntime {
  /** For the status, in whatever stage the backend is. */
  facts(): SetupFacts;
  /** How the backend is started, or why it can't be. Undefined: not yet, and the stage says what to do. */
  prepare(attempt: AbortSignal): Promise<SpawnPlan | undefined>;
  /**
   * The attempt to which an installation belonged was given up. Settles when its programs have ended; false when they
   * won't.
   */
  letGo(why: 'restart' | 'quit'): Promise<boolean>;
  /** Once, for a backend that died while it loaded its own packages. True: the runtime is being mended. */
  repair(): boolean;
  /** The folder chosen for runtime and data together, while the data lies there. */
  readonly storage?: string | undefined;
  /** Takes such a folder into use again. */
  useStorage?(root: string): void;
}
