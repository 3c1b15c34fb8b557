import type { RuntimeHost } from '#main/runtime/host.ts';
import type { RuntimeSources } from '#main/runtime/sources.ts';

export interface RuntimeCheck {
  host: RuntimeHost;
  sources: RuntimeSources | undefined;
  bundle: string;
  project: string;
  /** Told in one line why the answer is no, when a program said why. */
  onFailure?: (detail: string) => void;
}

/**
 * Whether the backend can run in this project as it is. Fetches and changes nothing. Throws only a
 * `RuntimeLaunchRefusedError`, when the system would not start the interpreter.
 */
export async function runtimeProjectReady(_check: RuntimeCheck): Promise<boolean> {
  return false;
}
