import { installDependencies } from './dependencies.ts';
import type { Installation } from './installation.ts';
import { dependencyStamp, markReady } from './markers.ts';
import { prepareInstallation } from './prepare.ts';
import { fetchPrivateUv } from './uv.ts';
import { verifyRuntime } from './verify.ts';

/**
 * Makes the runtime that the backend runs in, or goes on with one that was cut off. Ends with a runtime that was seen to
 * work; throws otherwise, and keeps what is finished for the next time. One at a time for a project.
 */
export async function installRuntime(installation: Installation): Promise<void> {
  const { bundle, project, signal, phase } = installation;
  signal.throwIfAborted();
  phase('checking');
  const prepared = await prepareInstallation(installation);
  let { uv } = prepared;
  if (!uv) {
    phase('downloading_uv');
    uv = await fetchPrivateUv(prepared);
  }
  signal.throwIfAborted();
  phase('installing_deps');
  await installDependencies(prepared, uv);
  phase('verifying');
  await verifyRuntime(prepared, uv);
  signal.throwIfAborted();
  await markReady(project, prepared.build, await dependencyStamp(bundle, prepared.build));
}
