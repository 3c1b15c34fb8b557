import { statfsSync } from 'node:fs';
import { type Model, MODELS } from '../engines/catalogue.ts';
import { flag, text } from '../http/fields.ts';
import { Refusal } from '../http/reply.ts';
import { jsonRoute, route } from '../http/route.ts';
import type { Service } from '../service.ts';

export function requireModel(repoId: string) {
  const model = MODELS.find(({ repo_id }) => repo_id === repoId);
  if (!model) throw new Refusal(404, `There is no model "${repoId}"`);
  return model;
}

const hasAccepted = ({ preferences }: Service, { repo_id, terms }: Model) =>
  !terms || preferences.choices.accepted_terms?.[repo_id] === terms;

async function rememberTerms({ preferences }: Service, repoId: string, terms: string | undefined) {
  const { [repoId]: _, ...others } = preferences.choices.accepted_terms ?? {};
  await preferences.change({ accepted_terms: terms ? { ...others, [repoId]: terms } : others });
}

export const models = [
  route('GET /models', 'Every model the service knows', ({ service }) => {
    const disk = statfsSync(service.settings.modelsDir);
    return {
      models: MODELS.map(({ terms, ...model }) => ({
        ...model,
        included: undefined,
        installed: service.shelf.has(model.repo_id),
        incomplete: false,
        supported: true,
        gated: false,
        requires_hf_token: false,
        curated: true,
        required: model.required === true,
        license_info: { category: terms ? 'conditions' : 'commercial' },
        ...(terms && {
          license_acceptance: {
            required: true,
            accepted: hasAccepted(service, { ...model, terms }),
            fingerprint: terms,
          },
        }),
      })),
      disk_free_gb: (disk.bavail * disk.bsize) / 2 ** 30,
    };
  }),

  route('GET /models/install/status', 'Running and just ended downloads', ({ service }) => ({
    jobs: service.shelf.jobs,
  })),

  jsonRoute('POST /models/install', 'Download a model', { repo_id: text }, ({ service }, { repo_id }) => {
    const model = requireModel(repo_id);
    if (!hasAccepted(service, model))
      throw new Refusal(403, {
        code: 'model_licence_required',
        models: [{ repo_id, fingerprint: model.terms, category: 'conditions' }],
      });
    if (!service.shelf.has(repo_id)) service.shelf.install(model);
    return {};
  }),

  jsonRoute('POST /models/install/cancel', 'Stop a download', { repo_id: text }, ({ service }, { repo_id }) => {
    service.shelf.cancel(requireModel(repo_id).repo_id);
    return {};
  }),

  jsonRoute(
    'POST /models/licenses/accept',
    'Accept the terms of a model',
    { repo_id: text, fingerprint: text, accepted: flag },
    async ({ service }, { repo_id, fingerprint, accepted }) => {
      if (requireModel(repo_id).terms !== fingerprint) throw new Refusal(409, { code: 'terms_changed' });
      if (!accepted) throw new Refusal(422, 'The terms were not accepted');
      await rememberTerms(service, repo_id, fingerprint);
      return {};
    },
  ),

  jsonRoute(
    'POST /models/licenses/revoke',
    'Take the acceptance back',
    { repo_id: text },
    async (call, { repo_id }) => {
      await rememberTerms(call.service, requireModel(repo_id).repo_id, undefined);
      return {};
    },
  ),

  route('DELETE /models/{owner}/{name}', 'Remove a model from the disk', async ({ service, params }) => {
    await service.shelf.remove(requireModel(`${params['owner']}/${params['name']}`).repo_id);
    return {};
  }),
];
