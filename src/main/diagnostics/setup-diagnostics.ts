import { release } from 'node:os';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { accountNames, scrubPublic } from '#shared/utils/scrub-public.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { scrubSetupText } from './process-line.ts';

/** Everything about a failed set-up in one text that people can hand on. */
export function setupDiagnostics(
  status: BackendStatus,
  build: { version: string; commit: string },
  setupLog: string,
): string {
  const { stage, setupPhase = 'checking', runtimeRegion = 'auto', runtimeFreeGib = 'unknown' } = status;
  const text = [
    `${PRODUCT_NAME} ${build.version} (build ${build.commit}) setup diagnostics`,
    `Exported: ${new Date().toISOString()}`,
    `OS: ${process.platform} ${release()} (${process.arch})`,
    `Stage: ${stage}; phase: ${setupPhase}; region: ${runtimeRegion}`,
    `Free space (GiB, last checked): ${runtimeFreeGib}`,
    `Progress: ${JSON.stringify(status.setupProgress ?? { completedDownloads: 0 })}`,
    status.message ?? '',
    ...(status.failure ? [`Failure: ${JSON.stringify(status.failure)}`] : []),
    '',
    setupLog,
  ].join('\n');
  return scrubPublic(scrubSetupText(text), accountNames([status, setupLog]));
}
