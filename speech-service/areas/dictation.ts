import { LISTENER } from '../engines/catalogue.ts';
import { flag, oneOf, optional, text } from '../http/fields.ts';
import { jsonRoute, route } from '../http/route.ts';
import type { Service } from '../service.ts';
import { canListen } from '../speech/reference.ts';

const read = ({ preferences }: Service) => ({
  enabled: false,
  mode: 'toggle' as const,
  model_id: 'built-in-listener',
  prompt: '',
  ...preferences.choices.dictation,
});

export const dictation = [
  route('GET /dictation/prefs', 'How dictation works', ({ service }) => read(service)),

  jsonRoute(
    'POST /dictation/prefs',
    'Change how dictation works',
    {
      enabled: optional(flag),
      mode: optional(oneOf('toggle', 'hold')),
      model_id: optional(text),
      prompt: optional(text),
    },
    async ({ service }, { enabled, mode, model_id, prompt }) => {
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
  ),

  route('GET /dictation/models', 'The models that recognise dictated speech', ({ service }) => ({
    engine_available: true,
    models: [
      {
        id: 'built-in-listener',
        repo_id: LISTENER.repo_id,
        label: LISTENER.label,
        size_gb: LISTENER.size_gb,
        tag: 'offline',
        installed: canListen(service),
        recommended: true,
      },
    ],
  })),

  route('GET /dictation/readiness', 'Whether speech can be recognised', ({ service }) => ({
    ready: canListen(service),
  })),
];
