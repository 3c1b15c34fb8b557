import { legacyShellRuntimeProjects } from '#main/backend/earlier-build.ts';
import type { BackendSupervisor, SupervisorOptions } from '#main/backend/supervisor.ts';
import { runtimeSetupSupported } from '#main/distribution.ts';
import type { Build } from '#main/life/build-facts.ts';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import { RuntimeLocationStore } from './runtime-location.ts';

export interface RuntimeSetupOptions extends SupervisorOptions, RuntimeHost {
  /** Undefined for a build that can't install a runtime by itself. */
  sources: RuntimeSources | undefined;
  /** The folder with the backend's sources that came with the application. */
  bundle: string;
  location: RuntimeLocationStore;
  /** Projects that the earlier desktop application has left. */
  earlierRuntimes: readonly string[];
}

/** Only an installed application that brought no backend makes a runtime for one, and only where its channel allows that. */
export function runtimeSetupOptions(
  { facts, resources }: Build,
  options: SupervisorOptions,
): RuntimeSetupOptions | undefined {
  if (!resources || options.defaultCommand || !runtimeSetupSupported(facts.distribution)) return undefined;
  const location = new RuntimeLocationStore(options.userData, options.platform, resources);
  return {
    ...options,
    scopedRoot: () => location.scopedRoot,
    arch: process.arch,
    sources: facts.runtimeSources,
    bundle: resources,
    location,
    earlierRuntimes: legacyShellRuntimeProjects(options.earlierRoots ?? []),
  };
}

/** The side of the supervisor that an installation sees. */
export type SetupSupervisor = Pick<
  BackendSupervisor,
  'board' | 'leftLibraries' | 'link' | 'log' | 'newAttempt' | 'settingsFile' | 'setupLog' | 'start' | 'subscribe'
>;
