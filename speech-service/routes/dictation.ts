import type { DictationModel, DictationPrefs } from '#shared/wire/dictation.ts';
import * as routes from '#shared/wire/routes/dictation.ts';
import { withoutGaps } from '#shared/utils/without-gaps.ts';
import { serve } from '../http/serve.ts';
import { dictating, listening } from '../engines/availability.ts';
import { findModel, gigabytesOf, LISTENER, MODELS } from '../models/catalogue.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';
import { prepareDictation, prepareLiveEar } from '../studio/live-ear.ts';
import { canListen } from '../studio/listener.ts';
import { sayLanguage } from '../translation/translate-lines.ts';

const BUILT_IN = 'built-in-listener';

/** People choose a model by what it understands. */
function languagesOf(engine: string | undefined): string | undefined {
  if (engine === 'whisper') return say('99 languages');
  if (engine === 'parakeet') return say('25 languages of Europe');
  return engine === 'pocketsphinx' ? sayLanguage('en') : undefined;
}

/** The model for dictation that writes down recordings, too, while there is none for those. */
const sharedModel = (service: Service) => findModel(listening(service).model ?? '')?.dictation_id;

/** Whoever writes down recordings serves dictation, too, until there is a model for that alone. */
function describeListener(service: Service): DictationModel {
  const ears = listening(service);
  const { repo_id, label, listener } = LISTENER;
  // Until anything listens, that is what can be downloaded for it.
  const known = ears.label
    ? { repo_id: ears.model ?? repo_id, label: ears.label, languages: languagesOf(ears.weights?.engine) }
    : { repo_id, label, languages: languagesOf(listener?.engine) };
  return { id: BUILT_IN, ...known, installed: canListen(service, ears) };
}

const modelsOf = (service: Service): DictationModel[] => [
  // It would stand there twice.
  ...(sharedModel(service) ? [] : [describeListener(service)]),
  ...MODELS.flatMap((model): DictationModel[] => {
    const { dictation_id: id, repo_id, label, listener, curated: recommended } = model;
    if (!id) return [];
    const languages = languagesOf(listener?.engine);
    const installed = service.shelf.has(model);
    return [{ id, repo_id, label, languages, size_gb: gigabytesOf(model), installed, recommended }];
  }),
];

/** What was chosen, with the model that does the work. */
function read(service: Service): Required<DictationPrefs> {
  const prefs = {
    enabled: false,
    mode: 'toggle',
    model_id: BUILT_IN,
    prompt: '',
    ...service.preferences.choices.dictation,
  } as const;
  return prefs.model_id === BUILT_IN ? { ...prefs, model_id: sharedModel(service) ?? BUILT_IN } : prefs;
}

export const dictation = serve(routes, {
  prefs: ({ service }) => read(service),

  changePrefs: async ({ service }, changes) => {
    await service.preferences.change(({ dictation: before }) => ({
      dictation: { ...before, ...withoutGaps(changes) },
    }));
    prepareDictation(service);
    return read(service);
  },

  models: ({ service }) => ({ engine_available: true, models: modelsOf(service) }),

  readiness: ({ service, query }) => {
    const isForFiles = query.purpose === 'transcribe';
    const ears = isForFiles ? listening(service) : dictating(service);
    const { enabled, model_id } = read(service);
    const ready = isForFiles
      ? canListen(service, ears)
      : modelsOf(service).some(({ id, installed }) => installed && id === model_id);
    // Whoever asks shows the person the button.
    if (ready && enabled && !isForFiles) prepareLiveEar(service);
    return { ready, ...(ready && ears.rough && { rough: true }), ...(ears.damaged && { damaged_model: ears.damaged }) };
  },
});
