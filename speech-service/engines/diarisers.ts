/*
 * Lists the ways to tell speakers apart, reports which one is at work and saves a choice. The
 * saved choice is only a wish: the one at work is worked out anew on each call from the
 * preferences and the files on the shelf, so a model that is gone or damaged gives way to the
 * built-in comparison while the preference stays as it was. One check of what hinders a way serves
 * the report, the pick and the refusal, which keeps them in agreement.
 */
import { PYANNOTE, SORTFORMER, SORTFORMER_WEIGHTS } from '#shared/utils/models-and-engines.ts';
import type { DiarisationOption, DiarisationStatus, EngineSelectionResult } from '#shared/wire/engines.ts';
import { findModel } from '../models/catalogue.ts';
import { findDiariserFiles } from '../models/model-files.ts';
import type { Weights } from '../native/program.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { phrase, say, sayPhrase } from '../texts.ts';

/** Compares how the voices sound. */
const BUILT_IN = 'built-in';

/** What tells speakers apart. */
const DIARISERS = [
  { id: BUILT_IN, label: phrase('Built-in'), model: undefined },
  { id: 'pyannote', label: 'Pyannote', model: PYANNOTE },
  { id: SORTFORMER, label: 'Sortformer', model: SORTFORMER_WEIGHTS },
] as const;
type Diariser = (typeof DIARISERS)[number];

/**
 * Undefined for the built-in way, which has no model, so callers must not take undefined to mean a
 * missing download.
 */
function weightsOf({ shelf }: Service, { model: id }: Diariser): Weights | undefined {
  const model = id && findModel(id);
  return model && findDiariserFiles(shelf, model);
}

function whyNot(service: Service, diariser: Diariser): string | undefined {
  if (diariser.id === BUILT_IN) return undefined;
  // Answers before the shelf is looked at, so having the files changes nothing here: its option
  // then shows `model_installed` true and `installed` false.
  if (diariser.id === SORTFORMER) return say('It needs the audio.cpp runtime, which this version cannot run');
  const weights = weightsOf(service, diariser);
  return weights ? service.engines.whyNot(weights)?.text : say('Its model is not downloaded yet');
}

function describe(service: Service, diariser: Diariser): DiarisationOption {
  const { id, label, model } = diariser;
  const reason = whyNot(service, diariser);
  return {
    id,
    label: sayPhrase(label),
    model,
    installed: reason === undefined,
    model_installed: id === BUILT_IN || weightsOf(service, diariser) !== undefined,
    runtime_installed: id !== SORTFORMER,
    reason: reason ?? '',
  };
}

/** The chosen one, or whichever has its model; what can't work now leaves its work to the built-in way. */
function activeOne(service: Service): Diariser {
  const { diariser } = service.preferences.choices;
  const able = DIARISERS.filter((one) => one.id !== BUILT_IN && whyNot(service, one) === undefined);
  // Without a choice the first able one in list order wins. Choosing “built-in” matches nothing in
  // `able`, which leaves it out, and so ends at `DIARISERS[0]`: the built-in entry has to stay
  // first.
  return able.find(({ id }) => !diariser || id === diariser) ?? DIARISERS[0];
}

/** The model that tells speakers apart now, if any does. */
export const diarising = (service: Service): Weights | undefined => weightsOf(service, activeOne(service));

export function describeDiarisers(service: Service): DiarisationStatus {
  const active = activeOne(service);
  const weights = weightsOf(service, active);
  const { model, label, reason, installed } = describe(service, active);
  return {
    active: active.id,
    options: DIARISERS.map((one) => describe(service, one)),
    model,
    label,
    reason,
    installed,
    busy: false,
    loaded: weights !== undefined && service.engines.isLoaded(weights),
  };
}

export async function selectDiariser(service: Service, id: string): Promise<EngineSelectionResult> {
  const diariser = DIARISERS.find((one) => one.id === id);
  if (!diariser) throw new Refusal(404, say('There is no engine “{{id}}”', { id }));
  const reason = whyNot(service, diariser);
  if (reason) throw new Refusal(409, sayPhrase(reason));
  const model = diariser.model && findModel(diariser.model);
  // Comes before the save, so if it throws, the old choice stands.
  if (model) service.terms.require(model);
  await service.preferences.change({ diariser: id });
  return { active: id, routing_status: 'cpu' };
}
