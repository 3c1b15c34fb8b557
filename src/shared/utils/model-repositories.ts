/** Models that the interface and the speech service must call by one name. */
export const DEDIRARUR = 'kestrane/Kestrane';
export const WHISPER_BASE = 'Systran/faster-whisper-base';
export const WHISPER_TURBO = 'deepdml/faster-whisper-large-v3-turbo-ct2';
export const WHISPER_LARGE = 'Systran/faster-whisper-large-v3';
export const MLX_WHISPER_LARGE = 'mlx-community/whisper-large-v3-mlx';
export const SHERPA_TINY = 'csukuangfj/sherpa-onnx-whisper-tiny';
export const SHERPA_PARAKEET = 'csukuangfj/sherpa-onnx-nemo-parakeet-tdt-0.6b-v3-int8';
export const NLLB = 'facebook/nllb-200-distilled-600M';
