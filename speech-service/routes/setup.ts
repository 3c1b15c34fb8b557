import { cpus } from 'node:os';
import * as routes from '#shared/wire/routes/setup.ts';
import { checkMachine } from '../diagnostics/checks.ts';
import { serve } from '../http/serve.ts';
import { MODELS } from '../models/catalogue.ts';

export const setup = serve(routes, {
  status: ({ service: { shelf } }) => {
    const missing = MODELS.filter(({ required, repo_id }) => required && !shelf.has(repo_id));
    return { models_ready: missing.length === 0, missing: missing.map(({ repo_id, label }) => ({ repo_id, label })) };
  },

  preflight: ({ service }) => checkMachine(service),

  recommendations: ({ service: { shelf } }) => ({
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
  }),
});
