import { join } from 'node:path';
import { isReachable } from '#main/files/facts.ts';
import { RUNTIME_INSTALLING_MARKER, RUNTIME_READY_MARKER } from './markers.ts';

interface MissingRuntimeFacts {
  previouslyInstalled: boolean;
  /** It has worked once; what never did is only unfinished. */
  wasReady: boolean;
  /** Since the application has started. */
  repairAttempted: boolean;
  unsupported: boolean;
  /** The build for AMD's cards on Windows was asked for, and another one is installed. */
  rocmNotYetInstalled: boolean;
}

/** What to do when no runtime works: only one that was there or begun is made whole unasked, and only once. */
export function decideMissingRuntime(facts: MissingRuntimeFacts): 'wizard' | 'repair' | 'repair_failed' {
  if (facts.unsupported || facts.rocmNotYetInstalled || !facts.previouslyInstalled) return 'wizard';
  if (!facts.repairAttempted) return 'repair';
  return facts.wasReady ? 'repair_failed' : 'wizard';
}

export async function runtimeWasInstalled(project: string): Promise<boolean> {
  const traces = [RUNTIME_READY_MARKER, RUNTIME_INSTALLING_MARKER, '.venv', 'pyproject.toml'];
  const found = await Promise.all(traces.map((name) => isReachable(join(project, name))));
  return found.includes(true);
}
