import {
  AUDIOCPP_DOTS_ENGINE,
  AUDIOCPP_ENGINE,
  DEDIRARUR,
  FIRST_ENGINE,
  GGUF_ENGINE,
  MLX_ENGINE,
  POCKET_ENGINE,
  SUPERTONIC_ENGINE,
} from '#shared/utils/models-and-engines.ts';
import { TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';
import { Refusal } from '../refusal.ts';
import { LANGUAGE_NAMES } from '../speech/languages.ts';
import type { Voice } from '../speech/voice.ts';

/** What the service offers. One synthesizer stands behind all engines; they differ in what they accept. */

export interface Engine
  extends
    Required<
      Pick<
        EngineBackend,
        | 'id'
        | 'display_name'
        | 'routing_status'
        | 'supports_cloning'
        | 'supports_voice_design'
        | 'supports_emotion'
        | 'supports_voice_conversion'
      >
    >,
    Pick<
      EngineBackend,
      | 'hint'
      | 'isolation_mode'
      | 'curated_models'
      | 'routing_reason'
      | 'expression_caps'
      | 'instruct_vocabulary'
      | 'preset_voices'
      | 'default_voice'
      | 'supported_language_names'
      | 'max_ref_seconds'
      | 'ref_strategy'
    > {
  /** The model it needs on disk. */
  model: string;
  /** Works only after its own package was installed, or the native runtime that several engines share. */
  installs?: 'package' | 'runtime';
  /** Has terms of its own, apart from those of its model. */
  terms?: true;
}

export const PRESETS: Record<string, Voice> = {
  Ada: { variant: 'f2', pitch: 50, rate: 1, accent: 'en-gb-x-rp' },
  Clara: { variant: 'steph', pitch: 45, rate: 0.95 },
  Iris: { variant: 'f5', pitch: 60, rate: 1.05 },
  Bruno: { variant: 'm3', pitch: 35, rate: 0.95 },
  Henry: { variant: 'm7', pitch: 50, rate: 1, accent: 'en-gb-x-rp' },
  Milo: { variant: 'max', pitch: 65, rate: 1.05 },
};

const everyLanguage = LANGUAGE_NAMES;

export const ENGINES: readonly Engine[] = [
  {
    id: FIRST_ENGINE,
    display_name: 'Built-in Voice',
    hint: 'Copies and designs voices in more than 80 languages, on every machine.',
    model: DEDIRARUR,
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: false,
    supports_voice_conversion: true,
    expression_caps: { emotion: 'none', tags: TAGS },
    instruct_vocabulary: 'tags',
    supported_language_names: everyLanguage,
    max_ref_seconds: 20,
    ref_strategy: 'best_window',
  },
  {
    id: 'voxcpm2',
    display_name: 'Moods',
    hint: 'A warm sound that can be cheerful, sad or angry.',
    model: 'ondrelle/moods',
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: true,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'graded', tags: ['[laughter]', '[sigh]', '[breath]'] },
    instruct_vocabulary: 'tags',
    supported_language_names: everyLanguage,
    max_ref_seconds: 15,
    ref_strategy: 'head',
  },
  {
    id: 'dots-tts',
    display_name: 'Stage',
    hint: 'A clear sound for large rooms that follows written directions.',
    model: 'ondrelle/stage',
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'direction', tags: ['[laughter]', '[breath]'] },
    instruct_vocabulary: 'freeform',
    supported_language_names: everyLanguage,
  },
  {
    id: SUPERTONIC_ENGINE,
    display_name: 'Ensemble',
    hint: 'Six ready-made voices, and nothing to record.',
    model: 'ondrelle/ensemble',
    terms: true,
    routing_status: 'cpu',
    supports_cloning: false,
    supports_voice_design: false,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: [] },
    preset_voices: Object.keys(PRESETS),
    default_voice: 'Ada',
    supported_language_names: ['English', 'French', 'German', 'Italian', 'Portuguese (Brazil)', 'Spanish'],
  },
  {
    id: 'dedirarur-subprocess',
    display_name: 'Built-in Voice (a process of its own)',
    hint: 'For computers with a graphics processor that the backend can use.',
    isolation_mode: 'subprocess',
    model: DEDIRARUR,
    routing_status: 'unavailable',
    routing_reason: 'This engine needs a graphics processor, and the built-in service uses none.',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: TAGS },
    instruct_vocabulary: 'tags',
  },
  {
    id: POCKET_ENGINE,
    display_name: 'Pocket',
    hint: 'Copies voices with little memory, in English.',
    model: 'ondrelle/pocket',
    installs: 'package',
    terms: true,
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: false,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: [] },
    supported_language_names: ['English'],
  },
  {
    id: GGUF_ENGINE,
    display_name: 'Built-in Voice Small',
    hint: 'The same voice in several sizes, for machines with little memory.',
    model: DEDIRARUR,
    isolation_mode: 'subprocess',
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: TAGS },
    instruct_vocabulary: 'tags',
    supported_language_names: everyLanguage,
  },
  {
    id: AUDIOCPP_ENGINE,
    display_name: 'Chorus',
    hint: 'Soft voices for long texts.',
    model: 'ondrelle/chorus-small',
    installs: 'runtime',
    curated_models: [
      { key: 'small', repo_id: 'ondrelle/chorus-small' },
      { key: 'large', repo_id: 'ondrelle/chorus-large' },
    ],
    routing_status: 'cpu_fallback',
    routing_reason: 'No graphics processor that this runtime knows was found.',
    supports_cloning: true,
    supports_voice_design: false,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: [] },
    supported_language_names: everyLanguage,
  },
  {
    id: AUDIOCPP_DOTS_ENGINE,
    display_name: 'Chorus Dots',
    hint: 'The soft voices of Chorus, designed by words.',
    model: 'ondrelle/chorus-small',
    installs: 'runtime',
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: [] },
    supported_language_names: everyLanguage,
  },
  {
    // Describes itself the way engines did before expression and languages were listed.
    id: MLX_ENGINE,
    display_name: 'Classic',
    hint: 'An older engine that some projects still use.',
    model: DEDIRARUR,
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: true,
    supports_voice_conversion: false,
  },
];

/** Whether a mood that is written into a text can be heard. */
export const hasMoods = ({ expression_caps, supports_emotion }: Engine): boolean =>
  (expression_caps?.emotion ?? (supports_emotion ? 'graded' : 'none')) !== 'none';

export function requireEngine(id: string) {
  const engine = ENGINES.find((other) => other.id === id);
  if (!engine) throw new Refusal(404, `There is no engine "${id}"`);
  return engine;
}
