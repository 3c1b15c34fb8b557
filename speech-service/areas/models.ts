import { statfsSync } from 'node:fs';
import { type Model, MODELS } from '../engines/catalogue.ts';
import { flag, text } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';

function requireModel(repoId: string) {
  const model = MODELS.find(({ repo_id }) => repo_id === repoId);
  if (!model) throw new Refusal(404, `There is no model "${repoId}"`);
  return model;
}

const licenceOf = ({ terms }: Model) => ({
  license: terms ? 'Terms of the voice' : 'Free to use',
  license_category: terms ? 'conditions' : 'commercial',
  review_status: 'cleared',
  ...(terms && { notes: 'Speak only as people who have agreed to it.' }),
});

function acceptanceOf({ terms }: Service, model: Model) {
  const last = terms.history(model).at(-1);
  return {
    repo_id: model.repo_id,
    state: terms.state(model),
    required: model.terms !== undefined,
    accepted: terms.accepts(model),
    fingerprint: model.terms,
    ...(last && { last_action: { at: last.at, fingerprint: last.fingerprint } }),
    ...(last?.action === 'accepted' && { accepted_at: last.at }),
  };
}

export const models = [
  route('GET /models', 'Every model the service knows', ({ service }) => {
    const disk = statfsSync(service.settings.modelsDir);
    return {
      models: MODELS.map((model) => ({
        ...model,
        included: undefined,
        terms: undefined,
        installed: service.shelf.has(model.repo_id),
        incomplete: false,
        supported: true,
        gated: false,
        requires_hf_token: false,
        curated: true,
        required: model.required === true,
        license_info: licenceOf(model),
        license_acceptance: acceptanceOf(service, model),
      })),
      disk_free_gb: (disk.bavail * disk.bsize) / 2 ** 30,
    };
  }),

  route('GET /models/install/status', 'Running and just ended downloads', ({ service }) => ({
    jobs: service.shelf.jobs,
  })),

  jsonRoute('POST /models/install', 'Download a model', { repo_id: text }, ({ service }, { repo_id }) => {
    const model = requireModel(repo_id);
    if (!service.terms.accepts(model))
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

  route('GET /models/access/status', 'Whether a model may be fetched: none needs an account', ({ query }) => {
    requireModel(query.get('repo_id') ?? '');
    return { ready: true };
  }),

  route('GET /models/licenses/details/{owner}/{name}', 'The terms of a model and what was agreed', (call) => {
    const model = requireModel(`${call.params['owner']}/${call.params['name']}`);
    return {
      info: licenceOf(model),
      acceptance: acceptanceOf(call.service, model),
      history: call.service.terms.history(model),
    };
  }),

  jsonRoute(
    'POST /models/licenses/accept',
    'Accept the terms of a model',
    { repo_id: text, fingerprint: text, accepted: flag },
    async ({ service }, { repo_id, fingerprint, accepted }) => {
      const model = requireModel(repo_id);
      if (model.terms !== fingerprint) throw new Refusal(409, { code: 'terms_changed' });
      if (!accepted) throw new Refusal(422, 'The terms were not accepted');
      await service.terms.note(model, 'accepted');
      return {};
    },
  ),

  jsonRoute(
    'POST /models/licenses/revoke',
    'Take the acceptance back',
    { repo_id: text },
    async (call, { repo_id }) => {
      await call.service.terms.note(requireModel(repo_id), 'withdrawn');
      return {};
    },
  ),

  route('DELETE /models/{owner}/{name}', 'Remove a model from the disk', async ({ service, params }) => {
    await service.shelf.remove(requireModel(`${params['owner']}/${params['name']}`).repo_id);
    return {};
  }),
];
