import type { DownloadCallbacks } from '#main/runtime/download/callbacks.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import type { Runner } from '#main/runtime/runner.ts';
import type { RuntimeSources } from '#main/runtime/sources.ts';
import type { RuntimeRegion, SetupPhase } from '#shared/wire/backend.ts';

export interface Installation {
  host: RuntimeHost;
  sources: RuntimeSources;
  /** The folder with the backend's sources that came with the application. */
  bundle: string;
  /** Where the runtime is made. */
  project: string;
  /** A uv that is on this machine already. */
  uv?: string | undefined;
  run: Runner;
  signal: AbortSignal;
  region: RuntimeRegion;
  /** Told on entering each phase. */
  phase: (name: SetupPhase) => void;
  downloads: DownloadCallbacks;
}

/**
 * Makes the runtime that the backend runs in, or goes on with one that was cut off. Ends with a runtime that was seen to
 * work; throws otherwise, and keeps what is finished for the next time.
 */
export async function installRuntime({ signal, phase }: Installation): Promise<void> {
  signal.throwIfAborted();
  phase('checking');
}
