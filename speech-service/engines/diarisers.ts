import { PYANNOTE, SORTFORMER, SORTFORMER_WEIGHTS } from '#shared/utils/models-and-engines.ts';
import type { DiarisationOption, DiarisationStatus, EngineSelectionResult } from '#shared/wire/engines.ts';
import { findModel } from '../models/catalogue.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { AUDIOCPP_RUNTIME } from './packages.ts';

/** It hears who speaks in a film, too, whichever engine is chosen for recordings. */
const BUILT_IN = 'built-in';

/** What tells speakers apart. */
const DIARISERS = [
  { id: BUILT_IN, label: 'Built-in', model: undefined, runtime: undefined },
  { id: 'pyannote', label: 'Pyannote', model: PYANNOTE, runtime: undefined },
  { id: SORTFORMER, label: 'Sortformer', model: SORTFORMER_WEIGHTS, runtime: AUDIOCPP_RUNTIME },
] as const;

function stateOf({ shelf }: Service, { id, label, model, runtime }: (typeof DIARISERS)[number]): DiarisationOption {
  const model_installed = model === undefined || shelf.has(model);
  const runtime_installed = runtime === undefined || shelf.has(runtime);
  const reason = !model_installed
    ? 'Its model is not downloaded yet'
    : runtime_installed
      ? ''
      : 'It needs the audio.cpp runtime';
  return {
    id,
    label,
    model,
    installed: model_installed && runtime_installed,
    model_installed,
    runtime_installed,
    reason,
  };
}

export function describeDiarisers(service: Service): DiarisationStatus {
  const options = DIARISERS.map((one) => stateOf(service, one));
  const active = options.find(({ id }) => id === (service.preferences.choices.diariser ?? BUILT_IN));
  return {
    active: active?.id ?? null,
    options,
    model: active?.model,
    label: active?.label,
    reason: active?.reason,
    installed: active?.installed,
    busy: false,
    loaded: false,
  };
}

export async function selectDiariser(service: Service, id: string): Promise<EngineSelectionResult> {
  const diariser = DIARISERS.find((one) => one.id === id);
  if (!diariser) throw new Refusal(404, `There is no engine "${id}"`);
  const model = diariser.model && findModel(diariser.model);
  if (model) service.terms.require(model);
  const { installed, reason } = stateOf(service, diariser);
  if (!installed) throw new Refusal(409, reason);
  await service.preferences.change({ diariser: id });
  return { active: id, routing_status: 'cpu' };
}
