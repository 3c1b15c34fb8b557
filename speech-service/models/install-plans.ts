/*
 * Turns a model's terms and file list into a plan that can be shown, and later accepts that plan
 * only if what comes back matches it exactly. The first step draws the plan and keeps it in memory
 * with its model and manifest; the second finds it by its id, checks it and hands the kept
 * manifest to the downloads. Plans don't outlive the process, and each can be committed once.
 */
import { randomUUID } from 'node:crypto';
import type { ModelInstallPlan, InstallVerdict } from '#shared/wire/model-terms.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import type { Model } from './catalogue.ts';
import { digestOf, sha256Of } from './licences.ts';
import type { Manifest } from './manifest.ts';

interface Review {
  plan_id: string;
  plan_digest: string;
  /**
   * Elements are compared with `===` to the plan's ids, so a value of another type simply doesn't
   * match.
   */
  acknowledged_document_ids: unknown[];
  acknowledged: boolean;
}

type Plan = Required<ModelInstallPlan>;

/** Nobody reads longer at one plan; the files may have changed since. */
const VALID_MS = 3_600_000;

/** Installs that are reviewed first, down to each file and document, and agreed to as exactly that. */
export class InstallPlans {
  readonly #plans = new Map<string, { plan: Plan; model: Model; manifest: Manifest }>();

  async prepare(service: Service, model: Model, signal: AbortSignal): Promise<Plan> {
    const { plan, manifest } = await draw(service, model, signal);
    this.#plans.set(plan.plan_id, { plan, model, manifest });
    // `unref` keeps a waiting timer from holding the process open.
    setTimeout(() => this.#plans.delete(plan.plan_id), VALID_MS).unref();
    return plan;
  }

  async commit(
    service: Service,
    { plan_id, plan_digest, acknowledged, acknowledged_document_ids }: Review,
  ): Promise<InstallVerdict> {
    // An expired, used or unknown id gives the empty object, and so the same 404.
    const { plan, model, manifest } = this.#plans.get(plan_id) ?? {};
    if (!plan || !model || !manifest) throw new Refusal(404, say('There is no such plan any more. Prepare a new one'));
    const documents = plan.documents.map(({ id }) => id);
    // Order counts as well as content: for a plan whose ids are `['terms']`, both `[]` and
    // `['terms', 'terms']` end in 422. The plan stays, so a corrected answer can follow.
    const same =
      documents.length === acknowledged_document_ids.length &&
      documents.every((id, at) => id === acknowledged_document_ids[at]);
    if (!acknowledged || !same) throw new Refusal(422, say('Every document has to be acknowledged'));
    if (plan.readiness !== 'ready') throw new Refusal(409, say('This install cannot be reviewed yet'));
    // The terms are described afresh here, so a change since the plan was drawn is noticed even
    // when the caller's digest is right.
    if (plan_digest !== plan.plan_digest || plan.registry_digest !== service.terms.describe(model).registry_digest)
      throw new Refusal(409, say('The install has changed since it was reviewed. Prepare a new plan'));
    // Nothing is awaited between the lookup and this line, so two commits of one plan can't both
    // get through. If the next call fails, the plan is gone all the same.
    this.#plans.delete(plan_id);
    await service.downloads.review(model, manifest);
    return { status: 'verified' };
  }
}

async function draw(service: Service, model: Model, signal: AbortSignal): Promise<{ plan: Plan; manifest: Manifest }> {
  const { downloads, source, terms } = service;
  const { blockers = [], license, credit, registry_digest, evidence_url = '' } = terms.describe(model);
  const text = terms.text(model);
  if (!model.source) throw new Refusal(409, say('This model is a part of the program: nothing is fetched for it'));
  const manifest = await downloads.listFiles(model, signal);
  const { files, revision } = manifest;
  const contents: Omit<Plan, 'plan_id' | 'plan_digest'> = {
    repo_id: model.repo_id,
    target: 'local',
    registry_digest,
    enforcement: 'reviewed_install_only',
    readiness: blockers.length === 0 ? 'ready' : 'blocked',
    blockers,
    source: source.origin.url,
    components: [
      { id: model.label, credit, license, revision, artifacts: files.map(({ path, sha256 }) => ({ path, sha256 })) },
    ],
    documents: [
      {
        id: 'terms',
        title: license,
        sha256: sha256Of(text),
        text,
        source_url: evidence_url,
        agreement_required: false,
      },
    ],
    acknowledgement: {
      text: say('I have read the documents of this install and want exactly these files.'),
      prompt_id: 'reviewed-install',
      prompt_version: '1',
    },
  };
  // The digest is taken before the id is added: equal contents give equal digests, whatever the
  // id.
  return { manifest, plan: { plan_id: randomUUID(), plan_digest: digestOf(contents), ...contents } };
}
