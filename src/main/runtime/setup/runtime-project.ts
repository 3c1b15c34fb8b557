import { join, resolve } from 'node:path';
import { RuntimeLaunchRefusedError } from '#main/backend/launch-refusal.ts';
import { runtimeProjectReady, type RuntimeCheck } from '#main/runtime/install/readiness.ts';
import type { RuntimeLocationStore } from './runtime-location.ts';

export interface ProjectSearch extends Omit<RuntimeCheck, 'project'> {
  location: RuntimeLocationStore;
  /** The one in use so far. */
  current: string | undefined;
  /** Those that the earlier desktop application has left. */
  earlier: readonly string[];
}

/** Finds a runtime that works as it is. Without one, gives the project in which it is to be made. */
export async function resolveRuntimeProject({
  location,
  current,
  earlier,
  ...check
}: ProjectSearch): Promise<{ project: string; ready: boolean }> {
  const selected = join(location.root, 'project');
  const candidates = location.stored
    ? [selected]
    : [current, selected, ...earlier].flatMap((path) => (path ? [resolve(path)] : []));
  let refusal: RuntimeLaunchRefusedError | undefined;
  for (const project of new Set(candidates)) {
    try {
      if (await runtimeProjectReady({ ...check, project })) return { project, ready: true };
    } catch (error) {
      if (!(error instanceof RuntimeLaunchRefusedError)) throw error;
      if (project === selected) refusal = error;
    }
  }
  // To install what the system refuses to start would change nothing.
  if (refusal) throw refusal;
  return { project: selected, ready: false };
}
