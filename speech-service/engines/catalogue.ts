import {
  AUDIOCPP_DOTS_ENGINE,
  AUDIOCPP_ENGINE,
  DEDIRARUR,
  FIRST_ENGINE,
  GGUF_ENGINE,
  MLX_ENGINE,
  POCKET,
  POCKET_ENGINE,
  SUPERTONIC,
  SUPERTONIC_ENGINE,
} from '#shared/utils/models-and-engines.ts';
import { notInVersionReason, platformReason } from '#shared/utils/engine-reasons.ts';
import { TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';
import { findModel, requireModel } from '../models/catalogue.ts';
import { findSpeakerFiles } from '../models/model-files.ts';
import type { Shelf } from '../models/shelf.ts';
import type { Weights } from '../native/program.ts';
import { Refusal } from '../refusal.ts';
import { commonCode, type Language, LANGUAGE_NAMES } from '../speech/languages.ts';
import type { Voice } from '../speech/voice.ts';
import { phrase, say } from '../texts.ts';

/** What speaks, and what people know from elsewhere: takes, voices and projects may name it. */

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
  model?: string;
  /** Why it never runs here. The built-in voice then speaks in its place. */
  never?: string;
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

const BUILT_IN_VOICE = {
  id: FIRST_ENGINE,
  display_name: phrase('Built-in Voice'),
  hint: phrase('Copies and designs voices in more than 80 languages, on every computer.'),
  model: DEDIRARUR,
  routing_status: 'cpu',
  supports_cloning: true,
  supports_voice_design: true,
  supports_emotion: true,
  supports_voice_conversion: true,
  expression_caps: { emotion: 'graded', tags: TAGS },
  instruct_vocabulary: 'tags',
  supported_language_names: everyLanguage,
  max_ref_seconds: 20,
  ref_strategy: 'best_window',
} satisfies Engine;

/** An engine that can't run here does what the built-in voice does for it. */
const absent = (id: string, display_name: string, hint: string, never = notInVersionReason): Engine => ({
  ...BUILT_IN_VOICE,
  id,
  display_name,
  hint,
  never,
  model: undefined,
  routing_status: 'unavailable',
  routing_reason: never,
});

/** What an engine that runs one model alone has from it. */
function ofModel(id: string) {
  const { label, note, languages } = requireModel(id);
  return {
    display_name: label,
    hint: note,
    model: id,
    supported_language_names: everyLanguage.filter((name) => languages?.includes(commonCode(name) ?? '')),
  };
}

export const ENGINES: readonly Engine[] = [
  BUILT_IN_VOICE,
  {
    ...ofModel(SUPERTONIC),
    id: SUPERTONIC_ENGINE,
    terms: true,
    routing_status: 'cpu',
    supports_cloning: false,
    supports_voice_design: false,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: [] },
    preset_voices: Object.keys(PRESETS),
    default_voice: 'Ada',
  },
  {
    ...ofModel(POCKET),
    id: POCKET_ENGINE,
    terms: true,
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: false,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: [] },
  },
  absent(
    'dedirarur-subprocess',
    phrase('Built-in Voice (a process of its own)'),
    phrase('For computers with a graphics card.'),
  ),
  absent(GGUF_ENGINE, 'Kestrane GGUF', phrase('Weights in several sizes.')),
  absent('voxcpm2', 'VoxCPM 2', phrase('Voices with moods.')),
  absent('dots-tts', 'dots.tts', phrase('Follows written directions.')),
  absent(AUDIOCPP_ENGINE, 'audio.cpp', phrase('Needs a runtime of its own.')),
  absent(AUDIOCPP_DOTS_ENGINE, 'audio.cpp dots.tts', phrase('Needs the same runtime.')),
  absent(MLX_ENGINE, 'MLX Audio', phrase('For the graphics processors of Apple.'), platformReason),
];

/** The engine that speaks for a choice, which may name one of an earlier version, or one whose model has gone. */
export function runningEngine(shelf: Shelf, id: string | undefined): Engine {
  const engine = ENGINES.find((one) => one.id === id && !one.never) ?? BUILT_IN_VOICE;
  return engine === BUILT_IN_VOICE || findSpeaker(shelf, engine) ? engine : BUILT_IN_VOICE;
}

/** The model that speaks for an engine, once its files are there. */
export function findSpeaker(shelf: Shelf, { model: id = '' }: Engine): Weights | undefined {
  const model = findModel(id);
  return model && findSpeakerFiles(shelf, model);
}

export const speaks = ({ supported_language_names: names }: Engine, { name }: Language): boolean =>
  names?.includes(name) ?? true;

/** Whether a mood that is written into a text can be heard. */
export const hasMoods = ({ expression_caps, supports_emotion }: Engine): boolean =>
  (expression_caps?.emotion ?? (supports_emotion ? 'graded' : 'none')) !== 'none';

export function requireEngine(id: string) {
  const engine = ENGINES.find((other) => other.id === id);
  if (!engine) throw new Refusal(404, say('There is no engine “{{id}}”', { id }));
  return engine;
}
