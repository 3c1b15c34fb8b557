import { expect, onTestFinished } from 'vitest';
import { SHERPA_TINY } from '#shared/utils/models-and-engines.ts';
import { Hub } from './hub.ts';
import { OTHER_MODELS, WEIGHTS } from './other-models.ts';
import { type Speech, type SpeechOptions, startSpeech } from './speech.ts';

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

/** A hub for the length of the test. It has the real models in small, and those of `other-models.ts`. */
export async function startHub(): Promise<Hub> {
  const hub = await Hub.open();
  onTestFinished(() => hub.close());
  for (const model of OTHER_MODELS) hub.lay(model, { 'weights.bin': WEIGHTS });
  return hub;
}

/** The service with a hub to download from. */
export async function startWithHub({ conditions, env, ...options }: SpeechOptions = {}) {
  const hub = await startHub();
  const speech = await startSpeech({
    ...options,
    conditions: { models: OTHER_MODELS, ...conditions },
    env: { HF_ENDPOINT: hub.url, ...env },
  });
  return { speech, hub };
}

export const install = async (speech: Speech, repo_id = SHERPA_TINY) =>
  (await speech.post('/models/install', { repo_id })).status;
export const jobOf = async (speech: Speech, repo_id = SHERPA_TINY) =>
  (await speech.json<{ jobs: Job[] }>('/models/install/status')).jobs.find((job) => job.repo_id === repo_id);
export const rowOf = async (speech: Speech, repo_id = SHERPA_TINY) =>
  (await speech.json<{ models: Row[] }>('/models')).models.find((row) => row.repo_id === repo_id)!;
export const ends = (speech: Speech, repo_id = SHERPA_TINY): ReturnType<typeof expect.poll> =>
  expect.poll(async () => (await jobOf(speech, repo_id))?.state, { timeout: 30_000 });
export const order = (speech: Speech, conditions: object) => speech.post('/control', { conditions }, 'PUT');
