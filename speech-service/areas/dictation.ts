/*
 * Answers what dictation needs to know: its preferences, the models it can use and whether it can
 * start. The handlers meet in read, which lays the stored choices over defaults, and in modelsOf,
 * which asks the shelf what is installed. Nothing is cached here, so a changed choice or a new
 * download shows in the next answer.
 */
import type { DictationModel, DictationPrefs } from '#shared/wire/dictation.ts';
import * as routes from '#shared/wire/routes/dictation.ts';
import { serve } from '../http/serve.ts';
import { LISTENER, MODELS } from '../models/catalogue.ts';
import type { Service } from '../service.ts';
import { canListen } from '../studio/transcribe.ts';

/** The model for recordings serves dictation, too, until there is one of its own. */
const modelsOf = (service: Service): DictationModel[] => [
  {
    id: 'built-in-listener',
    repo_id: LISTENER.repo_id,
    label: LISTENER.label,
    size_gb: LISTENER.megabytes / 1024,
    tag: 'offline',
    installed: service.shelf.has(LISTENER.repo_id),
    recommended: true,
  },
  ...MODELS.flatMap(({ dictation_id, repo_id, label, megabytes, curated = false }): DictationModel[] =>
    dictation_id
      ? [
          {
            id: dictation_id,
            repo_id,
            label,
            size_gb: megabytes / 1024,
            tag: 'offline',
            installed: service.shelf.has(repo_id),
            recommended: curated,
          },
        ]
      : [],
  ),
];

/**
 * Stored choices come last in the spread and so win over the defaults. With nothing stored, the
 * spread adds nothing and the four defaults remain.
 */
const read = ({ preferences }: Service): Required<DictationPrefs> => ({
  enabled: false,
  mode: 'toggle',
  model_id: 'built-in-listener',
  prompt: '',
  ...preferences.choices.dictation,
});

export const dictation = serve(routes, {
  prefs: ({ service }) => read(service),

  changePrefs: async ({ service }, { enabled, mode, model_id, prompt }) => {
    // The change is written as a full set of four, so fields absent from the request must be
    // filled from the present values. An empty prompt or a false still counts as given, because ??
    // passes over null and undefined only.
    const before = read(service);
    await service.preferences.change({
      dictation: {
        enabled: enabled ?? before.enabled,
        mode: mode ?? before.mode,
        model_id: model_id ?? before.model_id,
        prompt: prompt ?? before.prompt,
      },
    });
    return read(service);
  },

  models: ({ service }) => ({ engine_available: true, models: modelsOf(service) }),

  // Recordings can also be served by a configured server; dictation needs its chosen model to be
  // installed. An id that is not in the list matches nothing and gives false.
  readiness: ({ service, query }) => ({
    ready:
      query.purpose === 'transcribe'
        ? canListen(service) || service.transcriptionServer.configured
        : modelsOf(service).some(({ id, installed }) => installed && id === read(service).model_id),
  }),
});
