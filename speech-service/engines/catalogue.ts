import { LANGUAGE_NAMES } from '../speech/languages.ts';
import type { Voice } from '../speech/voice.ts';

/** What the service offers. One synthesizer stands behind all engines; they differ in what they accept. */

const REACTIONS = [
  '[laughter]',
  '[sigh]',
  '[confirmation-en]',
  '[question-en]',
  '[question-ah]',
  '[question-oh]',
  '[question-ei]',
  '[question-yi]',
  '[surprise-ah]',
  '[surprise-oh]',
  '[surprise-wa]',
  '[surprise-yo]',
  '[dissatisfaction-hnn]',
];

export interface Engine {
  id: string;
  display_name: string;
  /** The model it needs on disk. */
  model: string;
  /** An engine that works only after its own installation. */
  sidecar?: true;
  routing_status: 'accelerated' | 'cpu_fallback' | 'cpu' | 'unavailable';
  routing_reason?: string;
  supports_cloning: boolean;
  supports_voice_design: boolean;
  supports_emotion: boolean;
  supports_voice_conversion: boolean;
  expression_caps?: { emotion: 'graded' | 'direction' | 'none'; tags: string[] };
  instruct_vocabulary?: 'tags' | 'freeform';
  preset_voices?: string[];
  default_voice?: string;
  supported_language_names?: string[];
  max_ref_seconds?: number;
  ref_strategy?: 'best_window' | 'head';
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
    id: 'dedirarur',
    display_name: 'Ondrelle (ondrelle/Built-in Voice, runs on every machine)',
    model: 'ondrelle/built-in-voice',
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: false,
    supports_voice_conversion: true,
    expression_caps: { emotion: 'none', tags: REACTIONS },
    instruct_vocabulary: 'tags',
    supported_language_names: everyLanguage,
    max_ref_seconds: 20,
    ref_strategy: 'best_window',
  },
  {
    id: 'voxcpm2',
    display_name: 'Moods (graded emotion)',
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
    display_name: 'Stage (written directions)',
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
    id: 'supertonic3',
    display_name: 'Ensemble (ready-made voices)',
    model: 'ondrelle/ensemble',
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
    display_name: 'Ondrelle (subprocess)',
    model: 'ondrelle/built-in-voice',
    routing_status: 'unavailable',
    routing_reason: 'This engine needs a graphics processor, and the built-in service uses none.',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: REACTIONS },
    instruct_vocabulary: 'tags',
  },
  {
    id: 'pockettts',
    display_name: 'Pocket (installed on request)',
    model: 'ondrelle/pocket',
    sidecar: true,
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: false,
    supports_emotion: false,
    supports_voice_conversion: false,
    expression_caps: { emotion: 'none', tags: [] },
    supported_language_names: ['English'],
  },
  {
    // Describes itself the way engines did before expression and languages were listed.
    id: 'mlx-audio',
    display_name: 'Classic',
    model: 'ondrelle/built-in-voice',
    routing_status: 'cpu',
    supports_cloning: true,
    supports_voice_design: true,
    supports_emotion: true,
    supports_voice_conversion: false,
  },
];

export interface Model {
  repo_id: string;
  label: string;
  role: 'tts' | 'asr';
  size_gb: number;
  note: string;
  /** Comes with the service; it can be removed and fetched again. */
  included?: true;
  required?: true;
  /** The version of its terms that must be accepted before the download. */
  terms?: string;
}

const PRACTICE = 'Nothing is fetched from the network: its data comes with the built-in service.';

/** The one model that recognises speech. */
export const LISTENER: Model = {
  repo_id: 'ondrelle/built-in-listener',
  label: 'Built-in Listener',
  role: 'asr',
  size_gb: 0.001,
  note: 'Knows the takes of this service and finds speech in other recordings.',
  included: true,
  required: true,
};

export const MODELS: readonly Model[] = [
  {
    repo_id: 'ondrelle/built-in-voice',
    label: 'Built-in Voice',
    role: 'tts',
    size_gb: 0.018,
    note: 'Speaks more than 80 languages on every machine.',
    included: true,
    required: true,
  },
  { repo_id: 'ondrelle/moods', label: 'Moods', role: 'tts', size_gb: 0.24, note: PRACTICE },
  { repo_id: 'ondrelle/stage', label: 'Stage', role: 'tts', size_gb: 0.31, note: PRACTICE },
  { repo_id: 'ondrelle/ensemble', label: 'Ensemble', role: 'tts', size_gb: 0.12, note: PRACTICE },
  {
    repo_id: 'ondrelle/pocket',
    label: 'Pocket',
    role: 'tts',
    size_gb: 0.09,
    note: PRACTICE,
    terms: '3f0c1f6f2f7be4a1',
  },
  LISTENER,
];
