/*
 * Tells what the machine still needs before work can begin, and which models are on offer. Both
 * model lists are worked out from MODELS and the shelf at each request.
 */
import { cpus } from 'node:os';
import * as routes from '#shared/wire/routes/setup.ts';
import { checkMachine } from '../diagnostics/checks.ts';
import { serve } from '../http/serve.ts';
import { gigabytesOf, MODELS } from '../models/catalogue.ts';
import { sayPhrase } from '../texts.ts';

export const setup = serve(routes, {
  status: ({ service: { shelf } }) => {
    const missing = MODELS.filter((model) => model.required && !shelf.has(model));
    return {
      models_ready: missing.length === 0,
      missing: missing.map(({ repo_id, label }) => ({ repo_id, label: sayPhrase(label) })),
    };
  },

  preflight: ({ service }) => checkMachine(service),

  // Only an explicit false hides a model; one that says nothing about support is offered. A size
  // of 0 is left out of the answer.
  recommendations: ({ service: { shelf } }) => ({
    device: { label: cpus()[0]?.model ?? 'CPU' },
    models: MODELS.filter(({ supported }) => supported !== false).map((model) => ({
      repo_id: model.repo_id,
      label: sayPhrase(model.label),
      role: model.role,
      size_gb: gigabytesOf(model) || undefined,
      required: model.required === true,
      installed: shelf.has(model),
    })),
  }),
});
