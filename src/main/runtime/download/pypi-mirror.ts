import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { RequestAgents } from '#main/network/request-agents.ts';
import { orAfter } from '#node/time-limit.ts';
import type { DownloadCallbacks } from './callbacks.ts';
import type { EffectiveRegion } from './region.ts';
import { downloadSample, SAMPLE_BYTES } from './sample.ts';

const PYPI_SPEED_TIMEOUT_MS = 6000;

/** What the addresses of package files begin with in this region; null where it is as the lock says. */
export const pypiFilesMirror = (region: EffectiveRegion, sources: RuntimeSources): string | null =>
  region === 'china' ? sources.packageFilesMirror : null;

const moved = (lock: string, from: string, to: string) => lock.replaceAll(`url = "${from}`, () => `url = "${to}`);

/** The lock with the index's files taken from the mirror. Their hashes stay, and so does what lies elsewhere. */
export const mirrorLockUrls = (lock: string, mirror: string | null, sources: RuntimeSources): string =>
  mirror === null ? lock : moved(lock, sources.packageFiles, mirror);

/** The lock as if every package came from its origin, to compare two by what they install. */
export const normalizeLockHosts = (lock: string, sources: RuntimeSources): string =>
  moved(lock, sources.packageFilesMirror, sources.packageFiles);

/** The first package in the lock that is large enough to measure with: always the same one. */
function speedSampleUrl(lock: string, sources: RuntimeSources): string | null {
  for (const [, url, size] of lock.matchAll(/url = "([^"\n]+\.whl)"[^}\n]*?\bsize = (\d+)/g))
    if (url!.startsWith(sources.packageFiles) && Number(size) >= SAMPLE_BYTES) return url!;
  return null;
}

type SampleTimer = (url: string, signal: AbortSignal) => Promise<number | null>;

/** How many milliseconds the beginning of a file takes, by the way that downloads take; null when it doesn't come. */
const sampleTimer =
  (env: Readonly<Record<string, string>>): SampleTimer =>
  async (url, signal) => {
    const agents = new RequestAgents(env);
    const started = performance.now();
    try {
      await downloadSample(url, {
        agents,
        signal: orAfter(PYPI_SPEED_TIMEOUT_MS, signal),
      });
      return performance.now() - started;
    } catch {
      return null;
    } finally {
      agents.destroy();
    }
  };

export interface MirrorRace {
  mirror: string | null;
  originMs: number | null;
  mirrorMs: number | null;
}

/** The mirror wins only when it is clearly faster. */
export async function raceAutoPypiMirror(
  lock: string,
  sources: RuntimeSources,
  signal: AbortSignal,
  time: SampleTimer,
): Promise<MirrorRace> {
  const sample = speedSampleUrl(lock, sources);
  if (sample === null) return { mirror: null, originMs: null, mirrorMs: null };
  const mirror = sources.packageFilesMirror;
  const [originMs, mirrorMs] = await Promise.all([
    time(sample, signal),
    time(mirror + sample.slice(sources.packageFiles.length), signal),
  ]);
  const faster = mirrorMs !== null && (originMs === null || mirrorMs * 5 < originMs * 4);
  return { mirror: faster ? mirror : null, originMs, mirrorMs };
}

/** Races the mirror against the origin for a package of the project's lock. */
export async function autoPypiMirror(
  {
    project,
    sources,
    env,
    signal,
  }: { project: string; sources: RuntimeSources; env: Readonly<Record<string, string>>; signal: AbortSignal },
  log: DownloadCallbacks['log'],
): Promise<string | null> {
  const lock = await readFile(join(project, 'uv.lock'), 'utf8').catch(() => '');
  const { mirror, originMs, mirrorMs } = await raceAutoPypiMirror(lock, sources, signal, sampleTimer(env));
  signal.throwIfAborted();
  if (originMs !== null || mirrorMs !== null) {
    const time = (prefix: string, ms: number | null) =>
      `${new URL(prefix).host} ${ms === null ? 'no answer' : `${Math.round(ms)} ms`}`;
    const origin = sources.packageFiles;
    log(
      `PyPI speed check: ${time(origin, originMs)}, ${time(sources.packageFilesMirror, mirrorMs)}; ` +
        `using ${new URL(mirror ?? origin).host}.`,
    );
  }
  return mirror;
}
