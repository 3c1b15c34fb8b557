/*
 * Derives where a model's terms stand from the newest entry of a log in the preferences, so `note`
 * only appends a step and no status is stored.
 */
import type { Model } from '../engines/catalogue.ts';
import { VERSION } from '../version.ts';
import type { Preferences } from './preferences.ts';

export interface TermsAction {
  action: 'accepted' | 'withdrawn';
  at: string;
  fingerprint: string;
  app_version: string;
}

/** What was agreed about the terms of models, with every step that led there. */
export class Terms {
  readonly #preferences: Preferences;

  constructor(preferences: Preferences) {
    this.#preferences = preferences;
  }

  history = ({ repo_id }: Model): readonly TermsAction[] => this.#preferences.choices.terms?.[repo_id] ?? [];

  accepts = (model: Model) => ['not_required', 'accepted'].includes(this.state(model));

  state(model: Model) {
    const last = this.history(model).at(-1);
    if (!model.terms) return 'not_required';
    if (!last) return 'open';
    if (last.action === 'withdrawn') return 'withdrawn';
    // Agreement holds for one fingerprint: accepted as "a1" while the model now has "b2", the
    // terms count as updated, and `accepts` is false until they are accepted anew.
    return last.fingerprint === model.terms ? 'accepted' : 'terms_updated';
  }

  async note(model: Model, action: TermsAction['action']) {
    const entry = { action, at: new Date().toISOString(), fingerprint: model.terms ?? '', app_version: VERSION };
    // The whole record is handed over, so other models' entries and this one's earlier steps are
    // carried along.
    const terms = { ...this.#preferences.choices.terms, [model.repo_id]: [...this.history(model), entry] };
    await this.#preferences.change({ terms });
  }
}
