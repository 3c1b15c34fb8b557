import { release } from 'node:os';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { withoutSecrets } from '#shared/utils/held-secrets.ts';
import { accountNames, scrubPublic } from '#shared/utils/scrub-public.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { scrubSetupText } from './process-line.ts';

interface Told {
  /** The host's own failures, such as an update that was taken back. */
  failures: string;
  setupLog: string;
  /** The end of the one that the backend keeps. */
  backendLog: readonly string[];
  /** In every form that they can have. */
  secrets: readonly string[];
}

const section = (title: string, ...lines: string[]) =>
  lines.some((line) => line) ? ['', `== ${title} ==`, ...lines] : [];

/** Everything about a set-up or start that failed, in one text that people can hand on: no backend need run for it. */
export function setupDiagnostics(
  status: BackendStatus,
  build: { version: string; commit: string },
  { failures, setupLog, backendLog, secrets }: Told,
): string {
  const { stage, setupPhase = 'checking', runtimeRegion = 'auto', runtimeFreeGib = 'unknown', lastCrash } = status;
  const { logTail: lastWords = [], ...crash } = lastCrash ?? {};
  const text = [
    `${PRODUCT_NAME} ${build.version} (build ${build.commit}) setup diagnostics`,
    `Exported: ${new Date().toISOString()}`,
    `OS: ${process.platform} ${release()} (${process.arch})`,
    `Stage: ${stage}; phase: ${setupPhase}; region: ${runtimeRegion}`,
    `Free space (GiB, last checked): ${runtimeFreeGib}`,
    `Progress: ${JSON.stringify(status.setupProgress ?? { completedDownloads: 0 })}`,
    status.message ?? '',
    ...(status.failure ? [`Failure: ${JSON.stringify(status.failure)}`] : []),
    ...section('Last output of the backend', ...status.logTail),
    ...(lastCrash ? section('Last crash', JSON.stringify(crash), ...lastWords) : []),
    ...section('Failures of the application', failures),
    ...section('Setup log', setupLog),
    ...section('Log of the backend', ...backendLog),
  ].join('\n');
  const names = accountNames([status, failures, setupLog, backendLog]);
  return scrubPublic(scrubSetupText(withoutSecrets(text, secrets)), names);
}
