import { runtimePython } from '#main/backend/runtime-layout.ts';
import { backendRoot } from '#main/backend/spawn-plan.ts';
import type { SupervisorOptions } from '#main/backend/supervisor.ts';
import { findUv } from '#main/backend/tool-paths.ts';
import type { SnapshotSources } from '#main/diagnostics/host-snapshot.ts';
import { bundledPython } from './bundled-runtime.ts';

type RuntimeFacts = Pick<SnapshotSources, 'project' | 'interpreter' | 'findUv'>;

/** What a report looks at of the runtime in use. `project`: of one that was installed. */
export function reportSources(
  options: SupervisorOptions,
  resources: string | undefined,
  project?: string,
): RuntimeFacts {
  if (options.shippedEnv && resources) {
    return { project: resources, interpreter: shippedPython(resources), findUv: () => Promise.resolve(undefined) };
  }
  const root = project ?? backendRoot(options.appFolder);
  return { project: root, interpreter: runtimePython(root, options.platform), findUv: () => findUv(options) };
}

/** A damaged one counts as missing: the report is what tells of it. */
function shippedPython(resources: string): string | undefined {
  try {
    return bundledPython(resources);
  } catch {
    return undefined;
  }
}
