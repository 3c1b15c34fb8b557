import {
  AUDIOCPP_DOTS_ENGINE,
  AUDIOCPP_ENGINE,
  DEDIRARUR,
  FIRST_ENGINE,
  ISOLATED_WHISPER_ENGINE,
  MLX_ENGINE,
  MLX_WHISPER_LARGE,
  NLLB,
  POCKET_ENGINE,
  PYANNOTE,
  SHERPA_PARAKEET,
  SHERPA_TINY,
  SORTFORMER_WEIGHTS,
  SUPERTONIC_ENGINE,
  WHISPER_BASE,
  WHISPER_ENGINE,
  WHISPER_LARGE,
  WHISPER_TURBO,
} from '#shared/utils/models-and-engines.ts';
import type { Parcel } from '../hub/content.ts';
import type { Weights } from '../native/program.ts';
import { Refusal } from '../refusal.ts';
import type { LICENCES } from './licences.ts';

/** What a model adds to every voice. */
export interface Sound {
  /** In the steps of a voice's own pitch. */
  pitch: number;
  pace: number;
  /** From -5, dark, to 5, bright. */
  brightness: number;
}

export interface Model {
  repo_id: string;
  label: string;
  role: 'tts' | 'asr' | 'diarisation' | 'translation' | 'llm';
  families?: string[];
  engines?: string[];
  dictation_id?: string;
  megabytes: number;
  note: string;
  licence: keyof typeof LICENCES;
  /** Models that it builds on. Their terms count too. */
  builds_on?: string[];
  /** "unsaid": nobody has tried it on machines like this one. */
  supported?: false | 'unsaid';
  /** Comes with the service; it can be removed and fetched again. */
  included?: true;
  required?: true;
  curated?: true;
  /** The hub gives it only to accounts that have asked for it. */
  gated?: true;
  /** What runs it, and the names of its files in its folder. */
  listener?: Pick<Weights, 'engine' | 'files'>;
  /** The same of what tells speakers apart. */
  diariser?: Pick<Weights, 'engine' | 'files'>;
  /** By their codes, where these are all that it understands. */
  languages?: readonly string[];
  /** How it changes the voices that speak with it. */
  sound?: Sound;
  /** How the hub serves it: some lines drop, and some pause. */
  line?: 'drops' | 'pauses';
}

const whisper = (size: string): Pick<Model, 'role' | 'engines' | 'licence' | 'listener'> => ({
  role: 'asr',
  engines: [WHISPER_ENGINE, ISOLATED_WHISPER_ENGINE],
  licence: 'free',
  listener: whisperFiles(size),
});

const whisperFiles = (size: string): Model['listener'] => ({
  engine: 'whisper',
  files: {
    encoder: `${size}-encoder.int8.onnx`,
    decoder: `${size}-decoder.int8.onnx`,
    tokens: `${size}-tokens.txt`,
  },
});

const EUROPEAN = 'bg cs da de el en es et fi fr hr hu it lt lv mt nl pl pt ro ru sk sl sv uk'.split(' ');

/** The first model that writes down recordings in any language. */
export const LISTENER: Model = {
  ...whisper('base'),
  repo_id: WHISPER_BASE,
  label: 'Whisper Base',
  megabytes: 3,
  note: 'Small and quick, in 99 languages.',
  curated: true,
};

/**
 * What the hub of this service offers. The files are real and small: a model here is the description of its sound,
 * and weights that make a download worth watching. The last ones are there to try out what can go wrong.
 */
export const MODELS: readonly Model[] = [
  {
    repo_id: DEDIRARUR,
    label: 'Built-in Voice',
    role: 'tts',
    engines: [FIRST_ENGINE, MLX_ENGINE],
    megabytes: 6,
    note: 'Speaks more than 80 languages on every machine.',
    licence: 'free',
    included: true,
    required: true,
    curated: true,
  },
  {
    repo_id: 'ondrelle/moods',
    label: 'Moods',
    role: 'tts',
    engines: ['voxcpm2'],
    sound: { pitch: -6, pace: 0.94, brightness: -3 },
    megabytes: 48,
    note: 'A warm voice that can be cheerful, sad or angry.',
    licence: 'free',
    curated: true,
  },
  {
    repo_id: 'ondrelle/stage',
    label: 'Stage',
    role: 'tts',
    engines: ['dots-tts'],
    sound: { pitch: 5, pace: 0.97, brightness: 3 },
    megabytes: 64,
    note: 'A clear voice for large rooms that follows written directions.',
    licence: 'free',
  },
  {
    repo_id: 'ondrelle/ensemble',
    label: 'Ensemble',
    role: 'tts',
    engines: [SUPERTONIC_ENGINE],
    sound: { pitch: 0, pace: 1.05, brightness: 1 },
    megabytes: 32,
    note: 'Six ready-made voices, and nothing to record.',
    licence: 'free',
  },
  {
    repo_id: 'ondrelle/pocket',
    label: 'Pocket',
    role: 'tts',
    engines: [POCKET_ENGINE],
    sound: { pitch: 8, pace: 1.08, brightness: -1 },
    megabytes: 12,
    note: 'Copies voices with little memory, in English.',
    licence: 'consent',
  },
  {
    repo_id: 'ondrelle/chorus-small',
    label: 'Chorus Small',
    role: 'tts',
    engines: [AUDIOCPP_ENGINE, AUDIOCPP_DOTS_ENGINE],
    sound: { pitch: -3, pace: 0.92, brightness: -4 },
    megabytes: 16,
    note: 'A soft voice for long texts.',
    licence: 'mixed',
  },
  {
    repo_id: 'ondrelle/chorus-large',
    label: 'Chorus Large',
    role: 'tts',
    engines: [AUDIOCPP_ENGINE],
    sound: { pitch: -9, pace: 0.92, brightness: -2 },
    megabytes: 56,
    note: 'The same voice with more depth.',
    licence: 'mixed',
  },
  LISTENER,
  {
    ...whisper('turbo'),
    repo_id: WHISPER_TURBO,
    label: 'Whisper Turbo',
    megabytes: 24,
    note: 'Understands more than Base, and needs more time.',
    curated: true,
  },
  {
    ...whisper('large-v3'),
    repo_id: WHISPER_LARGE,
    label: 'Whisper Large',
    megabytes: 48,
    note: 'Understands the most, and needs the most time.',
  },
  {
    repo_id: MLX_WHISPER_LARGE,
    label: 'Whisper Large (Apple)',
    role: 'asr',
    engines: ['mlx-whisper'],
    megabytes: 48,
    note: 'For the graphics processors of Apple.',
    licence: 'free',
    supported: false,
  },
  {
    repo_id: 'Systran/faster-whisper-small',
    label: 'Whisper Small',
    role: 'asr',
    megabytes: 10,
    note: 'Between Base and Turbo.',
    licence: 'free',
    supported: 'unsaid',
  },
  {
    repo_id: SHERPA_TINY,
    label: 'Whisper Tiny',
    role: 'asr',
    families: ['dictation'],
    dictation_id: 'whisper-tiny',
    listener: whisperFiles('tiny'),
    megabytes: 8,
    note: 'Dictation that starts at once.',
    licence: 'free',
    curated: true,
  },
  {
    repo_id: SHERPA_PARAKEET,
    label: 'Parakeet',
    role: 'asr',
    families: ['dictation'],
    dictation_id: 'parakeet-v3',
    listener: {
      engine: 'parakeet',
      files: {
        encoder: 'encoder.int8.onnx',
        decoder: 'decoder.int8.onnx',
        joiner: 'joiner.int8.onnx',
        tokens: 'tokens.txt',
      },
    },
    languages: EUROPEAN,
    megabytes: 20,
    note: 'Dictation in 25 languages of Europe.',
    licence: 'free',
  },
  {
    repo_id: PYANNOTE,
    label: 'Pyannote 3.1',
    role: 'diarisation',
    diariser: {
      engine: 'pyannote',
      files: {
        segmentation: 'model.int8.onnx',
        embedding: '3dspeaker_speech_eres2net_base_sv_zh-cn_3dspeaker_16k.onnx',
      },
    },
    megabytes: 14,
    note: 'Tells up to ten speakers apart.',
    licence: 'free',
    builds_on: ['ondrelle/speaker-prints'],
    gated: true,
    curated: true,
  },
  {
    repo_id: SORTFORMER_WEIGHTS,
    label: 'Sortformer',
    role: 'diarisation',
    megabytes: 18,
    note: 'Tells up to four speakers apart, quickly.',
    licence: 'free',
  },
  {
    repo_id: 'ondrelle/speaker-prints',
    label: 'Speaker Prints',
    role: 'diarisation',
    megabytes: 5,
    note: 'Knows a speaker again in the next recording.',
    licence: 'consent',
  },
  {
    repo_id: NLLB,
    label: 'NLLB 600M',
    role: 'translation',
    megabytes: 40,
    note: 'Translates between 200 languages without a network.',
    licence: 'privateUse',
  },
  {
    repo_id: 'ondrelle/phrasebook',
    label: 'Phrasebook',
    role: 'translation',
    megabytes: 4,
    note: 'Everyday sentences for travellers, on top of NLLB.',
    licence: 'free',
    builds_on: [NLLB],
  },
  {
    repo_id: 'practice/dropping-line',
    label: 'Practice: a line that drops',
    role: 'tts',
    megabytes: 24,
    note: 'Its server hangs up again and again. The download goes on where it stopped.',
    licence: 'free',
  },
  {
    repo_id: 'practice/pausing-line',
    label: 'Practice: a line that pauses',
    role: 'tts',
    megabytes: 16,
    note: 'Its server falls silent half-way for a while.',
    licence: 'free',
  },
  {
    repo_id: 'practice/too-large',
    label: 'Practice: larger than any disk',
    role: 'tts',
    megabytes: 2 ** 30,
    note: 'Shows what happens when there is no room.',
    licence: 'unstated',
  },
];

export const findModel = (repoId: string) => MODELS.find(({ repo_id }) => repo_id === repoId);

export function requireModel(repoId: string): Model {
  const model = findModel(repoId);
  if (!model) throw new Refusal(404, `There is no model "${repoId}"`);
  return model;
}

export const parcelOf = ({ repo_id, label, role, megabytes, sound, gated, line }: Model): Parcel => ({
  id: repo_id,
  megabytes,
  about: { name: label, architecture: role === 'tts' ? 'kestrane' : role, sound },
  ...(gated && { gated }),
  ...(line && { line }),
});

export const INCLUDED = MODELS.filter(({ included }) => included).map(parcelOf);
