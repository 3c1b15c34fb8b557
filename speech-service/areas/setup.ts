/*
 * Tells what is missing for a start, whether the machine is fit and which models to begin with.
 * Status and recommendations both compare the MODELS catalogue with what the shelf holds.
 */
import { cpus } from 'node:os';
import type { ModelRecommendations, SetupStatus } from '#shared/wire/models.ts';
import { MODELS } from '../models/catalogue.ts';
import { route } from '../http/route.ts';
import { checkMachine } from '../diagnostics/checks.ts';

export const setup = [
  route(
    'GET /setup/status',
    { summary: 'Whether everything needed is there', guests: true },
    ({ service: { shelf } }): SetupStatus => {
      // Only required models count: an optional one that is absent leaves models_ready true and is
      // not listed as missing.
      const missing = MODELS.filter(({ required, repo_id }) => required && !shelf.has(repo_id));
      return { models_ready: missing.length === 0, missing: missing.map(({ repo_id, label }) => ({ repo_id, label })) };
    },
  ),

  route('GET /setup/preflight', 'Whether the machine is fit', ({ service }) => checkMachine(service)),

  route('GET /setup/recommendations', 'The models to begin with', ({ service: { shelf } }): ModelRecommendations => ({
    device: { label: cpus()[0]?.model ?? 'CPU' },
    models: MODELS.filter(({ supported }) => supported !== false).map(
      ({ repo_id, label, role, megabytes, required = false }) => ({
        repo_id,
        label,
        role,
        size_gb: megabytes / 1024,
        required,
        installed: shelf.has(repo_id),
      }),
    ),
  })),
];
