import {
  DEDIRARUR,
  FIRST_ENGINE,
  ISOLATED_WHISPER_ENGINE,
  MLX_WHISPER_LARGE,
  NLLB,
  POCKET,
  POCKET_ENGINE,
  PYANNOTE,
  SHERPA_PARAKEET,
  SHERPA_TINY,
  SORTFORMER_WEIGHTS,
  SUPERTONIC,
  SUPERTONIC_ENGINE,
  WHISPER_BASE,
  WHISPER_ENGINE,
  WHISPER_LARGE,
  WHISPER_TURBO,
} from '#shared/utils/models-and-engines.ts';
import { GIB } from '#shared/utils/sizes.ts';
import type { Weights } from '../native/program.ts';
import { Refusal } from '../refusal.ts';
import { phrase, say } from '../texts.ts';
import { type Licence, LICENCES } from './licences.ts';
import { ABOUT } from './manifest.ts';

/** Where the files of a model lie on the hub. */
export interface Source {
  repository: string;
  /** Without it the first download keeps to what is the newest then. */
  revision?: string;
  /** The names of its files, where nothing here runs the model and names them. */
  files?: readonly string[];
}

export interface Model {
  repo_id: string;
  label: string;
  role: 'tts' | 'asr' | 'diarisation' | 'translation' | 'llm';
  families?: string[];
  engines?: string[];
  dictation_id?: string;
  /** Of a million bytes each, as the hub counts them. */
  megabytes: number;
  note: string;
  licence: Licence;
  /** Models that it builds on. Their terms count too. */
  builds_on?: string[];
  /** Nothing here runs it. */
  supported?: false;
  /** None: it is a part of this program. */
  source?: Source;
  required?: true;
  curated?: true;
  /** The hub gives it only to accounts that have asked for it. */
  gated?: true;
  /** What runs it, and the names of its files in its folder. */
  listener?: Pick<Weights, 'engine' | 'files'>;
  /** The same of what tells speakers apart. */
  diariser?: Pick<Weights, 'engine' | 'files'>;
  /** The same of what speaks. */
  speaker?: Pick<Weights, 'engine' | 'files'>;
  /** By their codes, where these are all that it understands or speaks. */
  languages?: readonly string[];
}

const whisper = (size: string): Model['listener'] => ({
  engine: 'whisper',
  files: {
    encoder: `${size}-encoder.int8.onnx`,
    decoder: `${size}-decoder.int8.onnx`,
    tokens: `${size}-tokens.txt`,
  },
});

const forRecordings = {
  role: 'asr',
  engines: [WHISPER_ENGINE, ISOLATED_WHISPER_ENGINE],
  licence: LICENCES.whisper,
} satisfies Partial<Model>;

const SUPERTONIC_LANGUAGES =
  'ar bg cs da de el en es et fi fr hi hr hu id it ja ko lt lv nl pl pt ro ru sk sl sv tr uk vi'.split(' ');
const EUROPEAN = 'bg cs da de el en es et fi fr hr hu it lt lv mt nl pl pt ro ru sk sl sv uk'.split(' ');

/** What the program speaks with. Its folder holds nothing but its description. */
export const BUILT_IN: Model = {
  repo_id: DEDIRARUR,
  label: phrase('Built-in Voice'),
  role: 'tts',
  engines: [FIRST_ENGINE],
  megabytes: 0,
  note: phrase('Speaks more than 80 languages on every computer.'),
  licence: LICENCES.builtIn,
  required: true,
  curated: true,
};

/** The first model that writes down recordings in any language. */
export const LISTENER: Model = {
  ...forRecordings,
  repo_id: WHISPER_BASE,
  label: 'Whisper Base',
  source: {
    repository: 'csukuangfj/sherpa-onnx-whisper-base',
    revision: '31dc0cc3b59ba4a0b52941f1d6dce9c0e30311b4',
  },
  listener: whisper('base'),
  megabytes: 161,
  note: phrase('Small and quick, in 99 languages.'),
  curated: true,
};

const models: Model[] = [
  BUILT_IN,
  {
    repo_id: SUPERTONIC,
    label: 'Supertonic 3',
    role: 'tts',
    engines: [SUPERTONIC_ENGINE],
    source: {
      repository: 'csukuangfj2/sherpa-onnx-supertonic-3-tts-int8-2026-05-11',
      revision: 'cca5a0e6c96e1d2c720986bf7e75fcc81dee3ae4',
    },
    speaker: {
      engine: 'supertonic',
      files: {
        durationPredictor: 'duration_predictor.int8.onnx',
        textEncoder: 'text_encoder.int8.onnx',
        vectorEstimator: 'vector_estimator.int8.onnx',
        vocoder: 'vocoder.int8.onnx',
        ttsJson: 'tts.json',
        unicodeIndexer: 'unicode_indexer.bin',
        voiceStyle: 'voice.bin',
      },
    },
    languages: SUPERTONIC_LANGUAGES,
    megabytes: 260,
    note: phrase('Ready-made voices, and nothing to record.'),
    licence: LICENCES.supertonic,
  },
  {
    repo_id: POCKET,
    label: 'Pocket TTS',
    role: 'tts',
    engines: [POCKET_ENGINE],
    source: {
      repository: 'csukuangfj2/sherpa-onnx-pocket-tts-int8-2026-01-26',
      revision: 'e715955cf50d18d919d37231513c0e914b83661a',
    },
    speaker: {
      engine: 'pocket',
      files: {
        lmFlow: 'lm_flow.int8.onnx',
        lmMain: 'lm_main.int8.onnx',
        encoder: 'encoder.onnx',
        decoder: 'decoder.int8.onnx',
        textConditioner: 'text_conditioner.onnx',
        vocabJson: 'vocab.json',
        tokenScoresJson: 'token_scores.json',
      },
    },
    languages: ['en'],
    megabytes: 190,
    note: phrase('Copies a voice from a short clip, in English.'),
    licence: LICENCES.pocket,
  },
  LISTENER,
  {
    ...forRecordings,
    repo_id: WHISPER_TURBO,
    label: 'Whisper Turbo',
    source: {
      repository: 'csukuangfj/sherpa-onnx-whisper-turbo',
      revision: '2ca6ff69fc878651b770880507669577ac41c2ff',
    },
    listener: whisper('turbo'),
    megabytes: 990,
    note: phrase('Understands more than Base, and needs more time.'),
  },
  {
    ...forRecordings,
    repo_id: WHISPER_LARGE,
    label: 'Whisper Large',
    source: {
      repository: 'csukuangfj/sherpa-onnx-whisper-large-v3',
      revision: '2a6507094dd6020d939d78e3f1834a1d06267fca',
    },
    listener: whisper('large-v3'),
    megabytes: 1770,
    note: phrase('Understands the most, and needs the most time.'),
  },
  {
    repo_id: MLX_WHISPER_LARGE,
    label: phrase('Whisper Large (Apple)'),
    role: 'asr',
    engines: ['mlx-whisper'],
    source: { repository: MLX_WHISPER_LARGE },
    megabytes: 3080,
    note: phrase('For the graphics processors of Apple.'),
    licence: LICENCES.whisper,
    supported: false,
  },
  {
    repo_id: SHERPA_TINY,
    label: 'Whisper Tiny',
    role: 'asr',
    families: ['dictation'],
    dictation_id: 'whisper-tiny',
    source: { repository: SHERPA_TINY, revision: '18e7b4cce9526312a66981ec3af7b9446b70db66' },
    listener: whisper('tiny'),
    megabytes: 104,
    note: phrase('Dictation that starts at once.'),
    licence: LICENCES.whisper,
    curated: true,
  },
  {
    repo_id: SHERPA_PARAKEET,
    label: 'Parakeet',
    role: 'asr',
    families: ['dictation'],
    dictation_id: 'parakeet-v3',
    source: { repository: SHERPA_PARAKEET, revision: '2bda32ec70b097a55adaa07d9a7173915b43cc78' },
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
    megabytes: 670,
    note: phrase('Dictation in 25 languages of Europe.'),
    licence: LICENCES.parakeet,
  },
  {
    repo_id: PYANNOTE,
    label: 'Pyannote 3.1',
    role: 'diarisation',
    source: { repository: 'ipsilondev/speaker-diarization-onnx' },
    diariser: {
      engine: 'pyannote',
      files: {
        segmentation: 'model.int8.onnx',
        embedding: '3dspeaker_speech_eres2net_base_sv_zh-cn_3dspeaker_16k.onnx',
      },
    },
    megabytes: 41,
    note: phrase('Tells apart who speaks, in any language.'),
    licence: LICENCES.speakers,
    curated: true,
  },
  {
    repo_id: SORTFORMER_WEIGHTS,
    label: 'Sortformer',
    role: 'diarisation',
    source: { repository: SORTFORMER_WEIGHTS },
    megabytes: 0,
    note: phrase('Needs the audio.cpp runtime, which this version cannot run.'),
    licence: LICENCES.unread,
    supported: false,
  },
  {
    repo_id: NLLB,
    label: 'NLLB 600M',
    role: 'translation',
    source: { repository: NLLB },
    megabytes: 2460,
    note: phrase('Translates between 200 languages. This version cannot run it.'),
    licence: LICENCES.nllb,
    supported: false,
  },
];

/** Every model that people can choose or have heard of. */
export const MODELS: readonly Model[] = models;

/** For what a test needs to see and no real model shows. A row with the name of another takes its place. */
export function addModels(more: readonly Model[]) {
  for (const model of more) {
    const at = models.findIndex(({ repo_id }) => repo_id === model.repo_id);
    models.splice(at < 0 ? models.length : at, 1, model);
  }
}

/** The names of the files that a model needs, as they lie in its folder. */
export const filesOf = ({ source, listener, diariser, speaker }: Model): readonly string[] =>
  source ? (source.files ?? Object.values((listener ?? diariser ?? speaker)?.files ?? {})) : [ABOUT];

export const findModel = (repoId: string) => MODELS.find(({ repo_id }) => repo_id === repoId);

export function requireModel(repoId: string): Model {
  const model = findModel(repoId);
  if (!model) throw new Refusal(404, say('There is no model “{{id}}”', { id: repoId }));
  return model;
}

/** The wire counts in gigabytes of 1024³ bytes. */
export const gigabytesOf = ({ megabytes }: Model): number => (megabytes * 1e6) / GIB;
