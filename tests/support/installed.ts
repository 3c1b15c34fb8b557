import { expect } from 'vitest';
import type { Speech } from './speech.ts';

/** Waits until a model that was asked for is there. */
export const installed = (speech: Speech, repo_id: string) =>
  expect
    .poll(async () => {
      const { models } = await speech.json<{ models: { repo_id: string; installed: boolean }[] }>('/models');
      return models.find((model) => model.repo_id === repo_id)?.installed;
    })
    .toBe(true);
