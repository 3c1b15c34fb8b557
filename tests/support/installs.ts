import { expect } from 'vitest';
import type { Speech } from './speech.ts';

interface Job {
  repo_id: string;
  state: string;
  bytes_done: number;
  total_bytes?: number;
  error?: string;
  docs_topic?: string;
  retry_after_seconds?: number;
}

interface Row {
  repo_id: string;
  installed: boolean;
  incomplete: boolean;
  size_on_disk_bytes: number;
  access_url: string;
}

export const MOODS = 'ondrelle/moods';
export const install = async (speech: Speech, repo_id = MOODS) =>
  (await speech.post('/models/install', { repo_id })).status;
export const jobOf = async (speech: Speech, repo_id = MOODS) =>
  (await speech.json<{ jobs: Job[] }>('/models/install/status')).jobs.find((job) => job.repo_id === repo_id);
export const rowOf = async (speech: Speech, repo_id = MOODS) =>
  (await speech.json<{ models: Row[] }>('/models')).models.find((row) => row.repo_id === repo_id)!;
export const ends = (speech: Speech, repo_id = MOODS): ReturnType<typeof expect.poll> =>
  expect.poll(async () => (await jobOf(speech, repo_id))?.state, { timeout: 20_000 });
export const order = (speech: Speech, conditions: object) => speech.post('/control', { conditions }, 'PUT');
