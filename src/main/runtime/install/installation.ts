import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import type { DownloadCallbacks } from '#main/runtime/download/callbacks.ts';
import type { EffectiveRegion } from '#main/runtime/download/region.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import type { Runner } from '#main/runtime/runner.ts';
import type { RuntimeRegion, SetupPhase } from '#shared/wire/backend.ts';
import type { TorchBuild } from './torch-build.ts';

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
  /** The space that the user may still fill on the disk of this folder. */
  freeBytes?: (folder: string) => Promise<number>;
}

/** The same once everything about it is decided. */
export interface PreparedInstallation extends Installation {
  build: TorchBuild;
  /** An earlier installation was cut off: what it has fetched is still good, what it has built may be half done. */
  resumed: boolean;
  requiredBytes: number;
  effectiveRegion: EffectiveRegion;
  /** Of every program that fetches something. */
  env: Readonly<Record<string, string>>;
}
