/*
 * Lists models, downloads and removes them, and keeps track of their terms. There are two ways to
 * install: `install` needs only a `repo_id`, while `prepareInstall` gives a plan that
 * `commitInstall` then refers to. Progress of downloads is read from a route of its own.
 */
import * as v from 'valibot';
import { flag, text } from '../fields.ts';
import type { InstallVerdict, ModelInstallPlan, ModelLicenceDetails } from '../model-terms.ts';
import type { ModelAccessStatus, ModelCatalogue, ModelDownloads } from '../models.ts';
import { gives, route } from '../route.ts';

export const list = route('GET /models', {
  summary: 'Every model the backend knows',
  guests: true,
  gives: gives<ModelCatalogue>(),
});

export const downloads = route('GET /models/install/status', {
  summary: 'Running and just ended downloads',
  guests: true,
  gives: gives<ModelDownloads>(),
});

export const install = route('POST /models/install', {
  summary: 'Download a model, or go on with a download that broke off',
  json: { repo_id: text },
  gives: gives<object>(),
});

export const cancelInstall = route('POST /models/install/cancel', {
  summary: 'Stop a download; what has arrived stays',
  json: { repo_id: text },
  gives: gives<object>(),
});

export const access = route('GET /models/access/status', {
  summary: 'Whether the hub gives a model to this account',
  query: { repo_id: text },
  gives: gives<ModelAccessStatus>(),
});

/**
 * Owner and name are two segments of the path, as in `terms`, where the calls with a body send a
 * single `repo_id`. For `DELETE /models/a/b` the owner is `a` and the name `b`.
 */
export const remove = route('DELETE /models/{owner}/{name}', {
  summary: 'Remove a model from the disk',
  gives: gives<object>(),
});

export const terms = route('GET /models/licenses/details/{owner}/{name}', {
  summary: 'The terms of a model and what was agreed',
  gives: gives<ModelLicenceDetails>(),
});

/**
 * The `fingerprint` goes along with the model so that the acceptance can be tied to the wording
 * that was shown.
 */
export const acceptTerms = route('POST /models/licenses/accept', {
  summary: 'Accept the terms of a model as they were shown',
  json: { repo_id: text, fingerprint: text, accepted: flag },
  gives: gives<object>(),
});

export const withdrawAcceptance = route('POST /models/licenses/revoke', {
  summary: 'Take the acceptance back',
  json: { repo_id: text },
  gives: gives<object>(),
});

export const prepareInstall = route('POST /models/install/prepare', {
  summary: 'List every file and document of one install, for review',
  json: { repo_id: text },
  gives: gives<ModelInstallPlan>(),
});

/**
 * Comes after `prepareInstall`: `plan_id` and `plan_digest` name the plan that was reviewed, and
 * no `repo_id` is sent. An empty list of document ids passes the schema, but the list itself may
 * not be left out.
 */
export const commitInstall = route('POST /models/install/commit', {
  summary: 'Fetch and check the files of a reviewed install, apart from the models in use',
  json: {
    plan_id: text,
    plan_digest: text,
    acknowledged_document_ids: /* @__PURE__ */ v.array(text),
    acknowledged: flag,
  },
  gives: gives<InstallVerdict>(),
});
