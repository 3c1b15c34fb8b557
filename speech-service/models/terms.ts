/*
 * Works out which terms apply to a model, notes each acceptance or withdrawal in the preferences,
 * and refuses use while required terms are open. A fingerprint, the digest of the model's id and
 * its terms, ties a step to the terms it was about. The state itself is not stored: acceptance
 * derives it from the last step and the current fingerprint, so changed terms ask again by
 * themselves. Both open and require build on that, for the model and for those it builds on.
 */
import type { LicenceAcceptance, LicenceHistoryEntry, LicenceInfo } from '#shared/wire/model-terms.ts';
import type { Conditions } from '../control/conditions.ts';
import { HUB } from '../hub/source.ts';
import { Refusal } from '../refusal.ts';
import type { TermsAction } from '../state/choices.ts';
import type { Preferences } from '../state/preferences.ts';
import { VERSION } from '../version.ts';
import { findModel, type Model, MODELS } from './catalogue.ts';
import { digestOf, type Licence } from './licences.ts';

/**
 * It is no part of the fingerprint, so raising it asks nobody to accept again.
 */
const REGISTRY_VERSION = '1';

/** What models may be used for, and what was agreed about it, with every step that led there. */
export class Terms {
  readonly #preferences: Preferences;
  readonly #conditions: Conditions;

  constructor(preferences: Preferences, conditions: Conditions) {
    this.#preferences = preferences;
    this.#conditions = conditions;
  }

  /** The licence as the registry has it. */
  describe(model: Model): LicenceInfo & { registry_digest: string } {
    // Without the text but with the review fields, registry_digest can change where the
    // fingerprint stays the same, for instance when only the blockers differ.
    const { text: _, ...licence } = this.#licence(model);
    const { repository, revision } = model.source ?? {};
    return {
      ...licence,
      source_url: repository && `${HUB}/${repository}`,
      runtime_revision: revision,
      ...(licence.review_status === 'cleared' && { evidence_revision: revision }),
      registry_version: REGISTRY_VERSION,
      registry_digest: digestOf([model.repo_id, licence]),
    };
  }

  /** What is agreed to, or where it stands. */
  text(model: Model): string {
    const { text, license, evidence_url: address } = this.#licence(model);
    return text ?? (address ? `${license}: ${address}` : license);
  }

  history = ({ repo_id }: Model): LicenceHistoryEntry[] =>
    (this.#preferences.choices.terms?.[repo_id] ?? []).map(({ action, at, fingerprint, app_version }) => ({
      action,
      at,
      fingerprint,
      app_version,
    }));

  acceptance(model: Model): LicenceAcceptance {
    const { license, license_category: category } = this.#licence(model);
    const actions = this.#preferences.choices.terms?.[model.repo_id] ?? [];
    const last = actions.at(-1);
    // This may be older than the last step: after a withdrawal, accepted_at still tells when the
    // terms were last accepted.
    const accepted = actions.findLast(({ action }) => action === 'accepted');
    const fingerprint = this.fingerprint(model);
    const required = category !== 'commercial';
    // The order of the cases counts. A commercial licence needs no acceptance whatever the history
    // says, and a withdrawal wins over changed terms. If the last step accepted fingerprint A and
    // the terms now give B, the state is terms_updated.
    const state = !required
      ? 'not_required'
      : !last
        ? 'not_accepted'
        : last.action === 'withdrawn'
          ? 'withdrawn'
          : last.fingerprint === fingerprint
            ? 'accepted'
            : 'terms_updated';
    return {
      repo_id: model.repo_id,
      state,
      required,
      accepted: state === 'accepted',
      fingerprint,
      category,
      license,
      accepted_at: accepted?.at,
      last_action: last && { at: last.at, fingerprint: last.fingerprint },
      changed_fields: state === 'terms_updated' ? changedFields(last?.fields ?? {}, this.#fields(model)) : undefined,
    };
  }

  /**
   * Goes one level deep: what a dependency itself builds on is not followed.
   */
  dependencies = (model: Model) => dependenciesOf(model).map((other) => this.acceptance(other));

  /** Everything whose terms stand in the way of using this model. */
  open(model: Model) {
    // For terms that need no acceptance, accepted is false too, so required must be tested as
    // well.
    return [this.acceptance(model), ...this.dependencies(model)].filter(
      ({ required, accepted }) => required && !accepted,
    );
  }

  /** Refuses whatever needs the model until its terms are accepted. */
  require(model: Model) {
    const models = this.open(model).map(({ repo_id, fingerprint, category }) => ({ repo_id, fingerprint, category }));
    if (models.length > 0) throw new Refusal(403, { code: 'model_licence_required', models });
  }

  async accept(model: Model, fingerprint: string) {
    // The caller hands back the fingerprint it was shown. If the terms have changed since, nothing
    // is noted.
    if (this.fingerprint(model) !== fingerprint) throw new Refusal(409, { code: 'terms_changed' });
    await this.#note(model, 'accepted');
  }

  withdraw = (model: Model) => this.#note(model, 'withdrawn');

  fingerprint = (model: Model) => digestOf([model.repo_id, this.#agreed(model)]);

  #licence({ repo_id, licence }: Model): Licence {
    // For the listed models a changed copy is returned and the catalogue's entry stays as it is.
    // The new notes and text alter the fingerprint, so an earlier acceptance turns into
    // terms_updated.
    if (!this.#conditions.changedTerms.includes(repo_id)) return licence;
    const notes = 'Say that a voice is made by a machine.';
    return { ...licence, notes, text: `${licence.text ?? licence.license} ${notes}` };
  }

  /** Another look at the same terms asks nobody to accept them again. */
  #agreed(model: Model) {
    const { review_status: _, evidence_checked_at: __, blockers: ___, ...terms } = this.#licence(model);
    return terms;
  }

  /**
   * One digest per field lets a later comparison name what changed without keeping the old terms.
   * A field that only one side has counts as changed.
   */
  #fields = (model: Model) =>
    Object.fromEntries(Object.entries(this.#agreed(model)).map(([name, value]) => [name, digestOf([value])]));

  async #note(model: Model, action: TermsAction['action']) {
    const entry: TermsAction = {
      action,
      at: new Date().toISOString(),
      fingerprint: this.fingerprint(model),
      app_version: VERSION,
      ...(action === 'accepted' && { fields: this.#fields(model) }),
    };
    // Appends to the terms that the callback is given and carries the other models' steps over.
    // Earlier steps are kept, since history shows them all.
    await this.#preferences.change(({ terms = {} }) => ({
      terms: { ...terms, [model.repo_id]: [...(terms[model.repo_id] ?? []), entry] },
    }));
  }
}

/**
 * Ids that the catalogue doesn't know are dropped, so they never block a model.
 */
const dependenciesOf = ({ builds_on = [] }: Model) =>
  builds_on.map(findModel).filter((model): model is (typeof MODELS)[number] => model !== undefined);

/** The text is no field of its own to readers: it shows as the documents of the terms. */
const changedFields = (before: Record<string, string>, now: Record<string, string>) =>
  [...new Set([...Object.keys(before), ...Object.keys(now)])]
    .filter((name) => before[name] !== now[name])
    .map((name) => (name === 'text' ? 'documents' : name));
