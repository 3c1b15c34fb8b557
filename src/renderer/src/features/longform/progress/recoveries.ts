import { stampToMs } from '#page/lib/format/relative-time.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { InterruptedRenderJob } from '#shared/wire/narration.ts';

const TYPES = { stories: 'story', audiobook: 'audiobook' } as const satisfies Record<ProjectMode, string>;

/** The same work, however often it was begun. */
export const projectKey = ({ title, total_chapters }: InterruptedRenderJob): string =>
  `${title.trim().toLocaleLowerCase()}:${total_chapters}`;

const stampOf = ({ created_at: stamp }: InterruptedRenderJob): number => stampToMs(stamp) ?? 0;

/** One offer for each piece of work, the newest first. */
export function recoveriesFor(
  mode: ProjectMode,
  jobs: readonly InterruptedRenderJob[] = [],
  dismissed: readonly string[] = [],
): InterruptedRenderJob[] {
  const offered = new Map<string, InterruptedRenderJob>();
  const newestFirst = jobs
    .filter(({ type, job_id }) => type === TYPES[mode] && !dismissed.includes(job_id))
    .toSorted((one, other) => stampOf(other) - stampOf(one) || other.chapters_done - one.chapters_done);
  for (const job of newestFirst) if (!offered.has(projectKey(job))) offered.set(projectKey(job), job);
  return [...offered.values()];
}

/** The dismissed jobs after this one is dismissed too; those that are gone by themselves are forgotten. */
export function dismissedWith(
  job: InterruptedRenderJob,
  jobs: readonly InterruptedRenderJob[],
  dismissed: readonly string[],
): string[] {
  const same = (other: InterruptedRenderJob) => other.type === job.type && projectKey(other) === projectKey(job);
  return jobs.filter((other) => dismissed.includes(other.job_id) || same(other)).map(({ job_id }) => job_id);
}
