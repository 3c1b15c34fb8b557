/** Models and engines that the interface and the speech service must call by one name. */

// What speaks.
export const DEDIRARUR = 'kestrane/Kestrane';
export const SUPERTONIC = 'Supertone/supertonic-3';
export const POCKET = 'kyutai/pocket-tts';

// What writes down recordings.
export const WHISPER_BASE = 'Systran/faster-whisper-base';
export const WHISPER_TURBO = 'deepdml/faster-whisper-large-v3-turbo-ct2';
export const WHISPER_LARGE = 'Systran/faster-whisper-large-v3';
export const MLX_WHISPER_LARGE = 'mlx-community/whisper-large-v3-mlx';

// What writes down dictated speech.
export const SHERPA_TINY = 'csukuangfj/sherpa-onnx-whisper-tiny';
export const SHERPA_PARAKEET = 'csukuangfj/sherpa-onnx-nemo-parakeet-tdt-0.6b-v3-int8';

// What translates, and what tells speakers apart.
export const NLLB = 'facebook/nllb-200-distilled-600M';
export const PYANNOTE = 'pyannote/speaker-diarization-3.1';
export const SORTFORMER_WEIGHTS = 'audio-cpp/audio.cpp-gguf';

/** The engine that suits most computers. */
export const FIRST_ENGINE = 'dedirarur';
/** The same with weights of several sizes to choose from. */
export const GGUF_ENGINE = 'dedirarur-gguf';
/** Speaks with a model from a folder of the user's, as the first engine can too. */
export const MLX_ENGINE = 'mlx-audio';
export const SUPERTONIC_ENGINE = 'supertonic3';
export const POCKET_ENGINE = 'pockettts';
/** These run on one native runtime, which is installed apart, and so does one that tells speakers apart. */
export const AUDIOCPP_ENGINE = 'audiocpp';
export const AUDIOCPP_DOTS_ENGINE = 'audiocpp-dots';
export const SORTFORMER = 'audiocpp-sortformer';

/** They refine a take in steps, so the choice between speed and quality holds for them. */
export const TIERED_ENGINES: readonly string[] = [FIRST_ENGINE, 'dedirarur-subprocess', 'voxcpm2', 'dots-tts'];

export const WHISPER_ENGINE = 'faster-whisper';
export const ISOLATED_WHISPER_ENGINE = 'faster-whisper-isolated';
/** Comes with the system, and gives a rough draft of English without any model. */
export const POCKETSPHINX_ENGINE = 'pocketsphinx';
/** Sends recordings to a server that the user has set up. */
export const OUTSIDE_ASR_ENGINE = 'openai-compat-asr';
/** What that server is asked for: most know this name, whatever they run. */
export const transcriptionModel = (chosen: string): string => chosen.trim() || 'whisper-1';
