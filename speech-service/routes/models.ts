/*
 * Serves the catalogue of models, their downloads and the acceptance of their terms. Each route
 * first turns an id into a catalogue entry, with requireModel or with requireRunning where the
 * model is going to be installed, so the shelf, the downloads and the terms deal only with known
 * models. Installing works in one step, or in two with prepareInstall and commitInstall, which
 * share the plans kept in this module.
 */
import type { CatalogueModel } from '#shared/wire/models.ts';
import * as routes from '#shared/wire/routes/models.ts';
import { serve } from '../http/serve.ts';
import { gigabytesOf, type Model, MODELS, requireModel } from '../models/catalogue.ts';
import { InstallPlans } from '../models/install-plans.ts';
import { HEADROOM_GB } from '../models/shelf.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say, sayIn } from '../texts.ts';

/**
 * Joins the catalogue entry with what lies on disk and what was agreed to.
 */
function describe({ terms, shelf, source }: Service, model: Model): CatalogueModel {
  const { repo_id, label, role, families, engines, dictation_id, note, supported, gated } = sayIn(
    model,
    'label',
    'note',
  );
  // A model with some bytes on disk that is not complete counts as incomplete; one with no bytes
  // is merely not installed.
  const { complete, bytes } = shelf.presence(model);
  const dependencies = terms.dependencies(model);
  // The first model that this one builds on, leaving out the model itself, which may stand in its
  // own list.
  const prerequisite = model.builds_on?.find((other) => other !== repo_id);
  // A size of 0 is left out instead of being shown. The addresses for access are given only for
  // gated models. Dependencies count as complete when each required one is accepted, so an empty
  // list is complete.
  return {
    repo_id,
    label,
    role,
    families,
    engines,
    dictation_id,
    note,
    size_gb: gigabytesOf(model) || undefined,
    size_on_disk_bytes: bytes,
    installed: complete,
    incomplete: !complete && bytes > 0,
    supported: supported !== false,
    gated: gated === true,
    requires_hf_token: gated === true,
    access_url: gated && `${source.hub.url}/${repo_id}`,
    prerequisite_access_url: gated && prerequisite && `${source.hub.url}/${prerequisite}`,
    curated: model.curated === true,
    required: model.required === true,
    license_info: terms.describe(model),
    license_acceptance: terms.acceptance(model),
    license_dependencies: dependencies,
    license_dependencies_complete: dependencies.every(({ required, accepted }) => accepted || !required),
  };
}

/**
 * The id of a model contains a slash, so in a path it arrives as two parameters and is put
 * together again here.
 */
const modelIn = ({ owner, name }: { owner: string; name: string }) => requireModel(`${owner}/${name}`);

function requireRunning(repoId: string) {
  const model = requireModel(repoId);
  // Only an explicit false refuses; an entry that says nothing about support counts as supported.
  if (model.supported === false) throw new Refusal(422, say('This version cannot run this model'));
  return model;
}

/**
 * One instance for the whole module, because a plan prepared by one request is committed by
 * another.
 */
const plans = new InstallPlans();

export const models = serve(routes, {
  list: ({ service }) => {
    const free = service.shelf.freeGb;
    // Free space is rounded to one decimal, so 12.34 becomes 12.3. If it is not known, the value
    // is passed on as it is, not turned into a number.
    return {
      models: MODELS.map((model) => describe(service, model)),
      disk_free_gb: free && Math.round(free * 10) / 10,
      disk_headroom_gb: HEADROOM_GB,
    };
  },

  // Downloads of things outside the catalogue are left out here.
  downloads: ({ service: { downloads } }) => ({
    jobs: downloads.list.filter(({ repo_id }) => MODELS.some((model) => model.repo_id === repo_id)),
  }),

  install: ({ service }, { repo_id }) => {
    const model = requireRunning(repo_id);
    // Stands before the start, so if the terms are refused here no download begins.
    service.terms.require(model);
    // Asking again for a model that the downloads already have starts no second one and still
    // succeeds.
    if (!service.downloads.has(model)) service.downloads.start(model);
    return {};
  },

  cancelInstall: ({ service }, { repo_id }) => {
    // Uses requireModel and not requireRunning, so a download can be cancelled even if this
    // version cannot run the model.
    service.downloads.cancel(requireModel(repo_id).repo_id);
    return {};
  },

  access: async ({ service, query: { repo_id = '' }, signal }) => ({
    ready: await service.downloads.isOpen(requireModel(repo_id), signal),
  }),

  remove: async ({ service, params }) => {
    await service.downloads.remove(modelIn(params).repo_id);
    return {};
  },

  terms: ({ service: { terms }, params }) => {
    const model = modelIn(params);
    return { info: terms.describe(model), acceptance: terms.acceptance(model), history: terms.history(model) };
  },

  acceptTerms: async ({ service }, { repo_id, fingerprint, accepted }) => {
    if (!accepted) throw new Refusal(422, say('The terms were not accepted'));
    // The fingerprint goes along with the acceptance, so the terms can tell which wording was
    // agreed to.
    await service.terms.accept(requireModel(repo_id), fingerprint);
    return {};
  },

  withdrawAcceptance: async ({ service }, { repo_id }) => {
    await service.terms.withdraw(requireModel(repo_id));
    return {};
  },

  // The model is checked before a plan is made; commitInstall hands over only the review and
  // leaves the checking to the plans.
  prepareInstall: ({ service, signal }, { repo_id }) => plans.prepare(service, requireRunning(repo_id), signal),
  commitInstall: ({ service }, review) => plans.commit(service, review),
});
