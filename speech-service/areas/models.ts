/*
 * Serves the model catalogue with its downloads, licence terms and reviewed installs. Ids from a
 * request go through requireModel before downloads, terms or plans get to see them. A plain
 * install checks support, then the terms, and then starts the download. The reviewed way takes two
 * calls, prepare and commit, which meet in one shared InstallPlans.
 */
import type { CatalogueModel, ModelAccessStatus, ModelCatalogue, ModelDownloads } from '#shared/wire/models.ts';
import type { ModelLicenceDetails } from '#shared/wire/model-terms.ts';
import { flag, list, text } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import { type Model, MODELS, parcelOf, requireModel } from '../models/catalogue.ts';
import { InstallPlans } from '../models/install-plans.ts';
import { HEADROOM_GB } from '../models/shelf.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';

/**
 * Joins what the catalogue, the disk and the terms say about one model. The hub address is handed
 * in because it is the same for the whole list.
 */
async function describe(service: Service, model: Model, hub: string): Promise<CatalogueModel> {
  const { terms, shelf } = service;
  const { repo_id, label, role, families, engines, dictation_id, megabytes, note, supported, gated } = model;
  // With no bytes on disk a model is neither installed nor incomplete; incomplete needs a part
  // that has arrived.
  const { complete, bytes } = shelf.presence(repo_id);
  const dependencies = terms.dependencies(model);
  // The first model it builds on that is not itself. Without one, a gated model gets no
  // prerequisite_access_url.
  const prerequisite = model.builds_on?.find((other) => other !== repo_id);
  // Support has three outcomes: 'unsaid' leaves the field undefined, false stays false, and
  // anything else, a missing value too, is true. Sizes are given in units of 1024 megabytes, so
  // 1536 becomes 1.5. Dependencies count as complete when each required one is accepted; optional
  // ones do not hold it back, and an empty list is complete.
  return {
    repo_id,
    label,
    role,
    families,
    engines,
    dictation_id,
    note,
    size_gb: megabytes / 1024,
    size_on_disk_bytes: bytes,
    installed: complete,
    incomplete: !complete && bytes > 0,
    supported: supported === 'unsaid' ? undefined : supported !== false,
    gated: gated === true,
    requires_hf_token: gated === true,
    access_url: gated && `${hub}/${repo_id}`,
    prerequisite_access_url: gated && prerequisite && `${hub}/${prerequisite}`,
    curated: model.curated === true,
    required: model.required === true,
    license_info: terms.describe(model),
    license_acceptance: terms.acceptance(model),
    license_dependencies: dependencies,
    license_dependencies_complete: dependencies.every(({ required, accepted }) => accepted || !required),
  };
}

/**
 * The id of a model holds a slash, so the path carries it as two parts that are joined again here.
 */
const modelIn = (params: Record<string, string>) => requireModel(`${params['owner']}/${params['name']}`);

/**
 * The status route shows only downloads whose repo_id is in the catalogue; others in the same list
 * are left out.
 */
const installs = [
  route(
    'GET /models',
    { summary: 'Every model the backend knows', guests: true },
    async ({ service }): Promise<ModelCatalogue> => {
      // Asked once, before the models are described side by side.
      const hub = await service.hub.address();
      const free = service.shelf.freeGb;
      // Free space is rounded to one decimal, 12.345 to 12.3. An unknown value stays undefined
      // instead of becoming NaN.
      return {
        models: await Promise.all(MODELS.map((model) => describe(service, model, hub))),
        disk_free_gb: free && Math.round(free * 10) / 10,
        disk_headroom_gb: HEADROOM_GB,
      };
    },
  ),

  route(
    'GET /models/install/status',
    { summary: 'Running and just ended downloads', guests: true },
    ({ service: { downloads } }): ModelDownloads => ({
      jobs: downloads.list.filter(({ repo_id }) => MODELS.some((model) => model.repo_id === repo_id)),
    }),
  ),

  jsonRoute(
    'POST /models/install',
    'Download a model, or go on with a download that broke off',
    { repo_id: text },
    ({ service }, { repo_id }) => {
      const model = requireModel(repo_id);
      // Only a plain false is refused. A model whose support is 'unsaid' can still be tried.
      if (model.supported === false) throw new Refusal(422, 'This model does not run on this computer');
      // Its result is not used: it can stop the install only by throwing, so it has to stand
      // before the start.
      service.terms.require(model);
      // A download that is already there is not started twice, and the caller gets the same
      // answer. The start is not awaited; progress comes from the status route.
      if (!service.downloads.has(repo_id)) service.downloads.start(parcelOf(model));
      return {};
    },
  ),

  jsonRoute(
    'POST /models/install/cancel',
    'Stop a download; what has arrived stays',
    { repo_id: text },
    ({ service }, { repo_id }) => {
      service.downloads.cancel(requireModel(repo_id).repo_id);
      return {};
    },
  ),

  route(
    'GET /models/access/status',
    'Whether the hub gives a model to this account',
    async ({ service, query, signal }): Promise<ModelAccessStatus> => ({
      ready: await service.downloads.isOpen(parcelOf(requireModel(query.get('repo_id') ?? '')), signal),
    }),
  ),

  route('DELETE /models/{owner}/{name}', 'Remove a model from the disk', async ({ service, params }) => {
    const { repo_id } = modelIn(params);
    await service.downloads.remove(repo_id);
    return {};
  }),
];

/**
 * Acceptance is tied to a fingerprint that the client sends back, so the terms store can tell
 * which wording was agreed to.
 */
const licences = [
  route(
    'GET /models/licenses/details/{owner}/{name}',
    'The terms of a model and what was agreed',
    ({ service, params }): ModelLicenceDetails => {
      const model = modelIn(params);
      const { terms } = service;
      return { info: terms.describe(model), acceptance: terms.acceptance(model), history: terms.history(model) };
    },
  ),

  jsonRoute(
    'POST /models/licenses/accept',
    'Accept the terms of a model as they were shown',
    { repo_id: text, fingerprint: text, accepted: flag },
    async ({ service }, { repo_id, fingerprint, accepted }) => {
      // A false here is refused and not taken as a withdrawal, which has its own route.
      if (!accepted) throw new Refusal(422, 'The terms were not accepted');
      await service.terms.accept(requireModel(repo_id), fingerprint);
      return {};
    },
  ),

  jsonRoute(
    'POST /models/licenses/revoke',
    'Take the acceptance back',
    { repo_id: text },
    async ({ service }, { repo_id }) => {
      await service.terms.withdraw(requireModel(repo_id));
      return {};
    },
  ),
];

/**
 * Made once, when the module loads. Commit gets only an id and a digest of the plan, so it has to
 * use the same object that prepare did.
 */
const plans = new InstallPlans();
/**
 * Neither handler judges anything itself: the digest and the acknowledgements go to plans.commit
 * as they came.
 */
const reviewed = [
  jsonRoute(
    'POST /models/install/prepare',
    'List every file and document of one install, for review',
    { repo_id: text },
    ({ service, signal }, { repo_id }) => plans.prepare(service, requireModel(repo_id), signal),
  ),

  jsonRoute(
    'POST /models/install/commit',
    'Fetch and check the files of a reviewed install, apart from the models in use',
    { plan_id: text, plan_digest: text, acknowledged_document_ids: list, acknowledged: flag },
    ({ service }, review) => plans.commit(service, review),
  ),
];

export const models = [...installs, ...licences, ...reviewed];
