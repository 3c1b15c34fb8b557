/*
 * Maps each diagnosed failure class to its text and, where the page can help, to an action, and
 * finds the class behind whatever failure value the page has received. The catalogue's keys are
 * the single source of the class names: the type and the runtime check both come from them.
 * `failureTopicOf` searches a value recursively, trusting an explicit class first and falling back
 * to known sentences.
 */
import type { SettingsAddress } from '../pages/addresses.ts';

/** Everything the page can do about a diagnosed failure by itself. */
export type FailureAction = { kind: 'open'; target: FailureTarget } | { kind: 'free-memory' } | { kind: 'install-asr' };

/** Settings pages that a failure's button opens; the button reads `failureAction.<target>`. */
export const FAILURE_ROUTES = {
  storage: '/settings/storage',
  performance: '/settings/performance',
  logs: '/settings/logs',
  media: '/settings/media',
  credentials: '/settings/credentials',
  models: '/settings/models',
  models_asr: '/settings/models/asr',
  models_tts: '/settings/models/tts',
  models_diarisation: '/settings/models/diarisation',
} as const satisfies Record<string, SettingsAddress>;
/**
 * Taken from the keys above, so a new route is at once a valid target, and a removed one makes the
 * entries that still open it fail to compile.
 */
export type FailureTarget = keyof typeof FAILURE_ROUTES;

/**
 * Returns a fresh descriptor and navigates nowhere; whoever shows the button looks the target up
 * in `FAILURE_ROUTES`.
 */
const open = (target: FailureTarget): FailureAction => ({ kind: 'open', target });
/**
 * Shared by the two memory classes, GPU_OOM and HOST_MEMORY_EXHAUSTED.
 */
const freeMemory: FailureAction = { kind: 'free-memory' };

/** The diagnosed failure classes: the text that explains each, and the fix on offer. */
export const FAILURE_CATALOG = {
  APPIMAGE_WEBKIT_WHITESCREEN: { messageKey: 'failureClass.appimage_webkit_whitescreen' },
  AUDIO_IO_FAILED: { messageKey: 'tts_errors.audio_io_failed', action: open('storage') },
  BROKEN_VENV: { messageKey: 'failureClass.broken_venv' },
  CLONE_REFERENCE_MISSING: { messageKey: 'failureClass.clone_reference_missing' },
  COMPUTE_TYPE_UNSUPPORTED: { messageKey: 'failureClass.compute_type_unsupported', action: open('performance') },
  DIARIZATION_LOAD_FAILED: { messageKey: 'failureClass.diarization_load_failed', action: open('logs') },
  DIARIZATION_MODEL_MISSING: {
    messageKey: 'failureClass.diarization_model_missing',
    action: open('models_diarisation'),
  },
  DISK_FULL: { messageKey: 'tts_errors.disk_full', action: open('storage') },
  ENGINE_DEPENDENCY_MISSING: { messageKey: 'tts_errors.engine_dependency_missing', action: open('models_tts') },
  GATEKEEPER_QUARANTINE: { messageKey: 'failureClass.gatekeeper_quarantine' },
  GPU_ARCH_UNSUPPORTED: { messageKey: 'tts_errors.gpu_arch_unsupported', action: open('performance') },
  GPU_OOM: { messageKey: 'tts_errors.gpu_oom', action: freeMemory },
  HF_AUTH_FAILED: { messageKey: 'failureClass.hf_auth_failed', action: open('credentials') },
  HF_MIRROR_GATED: { messageKey: 'modelMaintenance.mirrorGatedAccess', action: open('models') },
  HF_MIRROR_UNREACHABLE: { messageKey: 'failureClass.hf_mirror_unreachable', action: open('models') },
  HOST_MEMORY_EXHAUSTED: { messageKey: 'tts_errors.host_memory_exhausted', action: freeMemory },
  INPUT_TOO_SHORT: { messageKey: 'failureClass.input_too_short' },
  INVALID_MEDIA_FILE: { messageKey: 'failureClass.invalid_media_file' },
  MEDIA_TOOL_MISSING: { messageKey: 'failureClass.media_tool_missing', action: open('media') },
  MODEL_CACHE_CORRUPT: { messageKey: 'failureClass.model_cache_corrupt', action: open('models') },
  MODEL_DOWNLOAD_INTERRUPTED: { messageKey: 'failureClass.model_download_interrupted' },
  NO_AUDIO_TRACK: { messageKey: 'tts_errors.no_audio_track' },
  OS_INVALID_ARGUMENT: { messageKey: 'failureClass.os_invalid_argument', action: open('storage') },
  PKG_RESOURCES_MISSING: { messageKey: 'failureClass.pkg_resources_missing' },
  POCKETTTS_GATED_WEIGHTS: { messageKey: 'failureClass.pockettts_gated_weights', action: open('credentials') },
  PYANNOTE_LICENSE_REQUIRED: { messageKey: 'failureClass.pyannote_license_required', action: open('credentials') },
  REFERENCE_STT_MISSING: { messageKey: 'tts_errors.reference_stt_missing', action: { kind: 'install-asr' } },
  SOCKS_PROXY_SUPPORT_MISSING: { messageKey: 'failureClass.socks_proxy_support_missing' },
  SOURCE_LANGUAGE_REQUIRED: { messageKey: 'tts_errors.source_language_required', action: open('models_asr') },
  SSL_HANDSHAKE_FAILURE: { messageKey: 'failureClass.ssl_handshake_failure' },
  TLS_CONNECTION_DROPPED: { messageKey: 'failureClass.tls_connection_dropped' },
  TRANSFORMERS_IMPORT: { messageKey: 'failureClass.transformers_import', action: open('logs') },
  UNSUPPORTED_VIDEO_URL: { messageKey: 'failureClass.unsupported_video_url' },
  VIDEO_DOWNLOAD_BOT_CHECK: { messageKey: 'failureClass.video_download_bot_check' },
  VIDEO_DOWNLOAD_NETWORK: { messageKey: 'failureClass.video_download_network' },
  VIDEO_DOWNLOAD_OS_ERROR: { messageKey: 'failureClass.video_download_os_error', action: open('storage') },
  VIDEO_DRM_PROTECTED: { messageKey: 'failureClass.video_drm_protected' },
  WINDOWS_APP_CONTROL_BLOCKED: { messageKey: 'tts_errors.windows_app_control_blocked' },
  WINDOWS_PAGING_FILE_TOO_SMALL: { messageKey: 'failureClass.windows_paging_file_too_small' },
  WINDOWS_UNTRUSTED_MOUNT: { messageKey: 'failureClass.windows_untrusted_mount', action: open('storage') },
} as const satisfies Record<string, { messageKey: string; action?: FailureAction }>;

/**
 * `satisfies` checks the entries without widening them, so this stays a union of the exact names.
 * With a plain Record annotation it would be `string`, and a misspelt class would compile.
 */
export type FailureTopic = keyof typeof FAILURE_CATALOG;

/**
 * Asks for own keys only: with `in`, a value such as 'toString' would pass as a class. Case
 * counts, so 'gpu_oom' is not one.
 */
export const isFailureTopic = (value: unknown): value is FailureTopic =>
  typeof value === 'string' && Object.hasOwn(FAILURE_CATALOG, value);

/** Sentences that the backend itself writes for a class: older ones send the sentence without the class. */
const OWNED_SIGNATURES: [string, FailureTopic][] = [
  ['automatic reference transcription needs an installed speech-to-text', 'REFERENCE_STT_MISSING'],
  ['this file has no audio track', 'NO_AUDIO_TRACK'],
  ['the selected media file is damaged or incomplete', 'INVALID_MEDIA_FILE'],
  ['speech recognition did not report which language', 'SOURCE_LANGUAGE_REQUIRED'],
];

/**
 * Bounds the recursion, as an error may contain itself. Depth starts at 0 and stops above 3: the
 * outermost object and three levels within it are searched. Text is matched at whatever depth it
 * is reached.
 */
const MAX_DEPTH = 3;

/** The diagnosed class behind any failure the page holds: a body, a stream's frame, an error, or bare text. */
export function failureTopicOf(value: unknown, depth = 0): FailureTopic | undefined {
  if (typeof value === 'string') {
    // The signatures are written in lower case, so the text has to be lowered as well. They match
    // anywhere in it: 'Error: This file has no audio track.' gives NO_AUDIO_TRACK. A new signature
    // with a capital letter would never match.
    const text = value.toLowerCase();
    return OWNED_SIGNATURES.find(([signature]) => text.includes(signature))?.[1];
  }
  // `typeof null` is 'object' too, so null needs its own check before its fields are read.
  if (typeof value !== 'object' || value === null || depth > MAX_DEPTH) return undefined;
  const fields = value as Record<string, unknown>;
  // An explicit class wins over any wording, in either spelling of the key. A name that the
  // catalogue doesn't know is passed over, and the search goes on.
  for (const key of ['docs_topic', 'docsTopic']) if (isFailureTopic(fields[key])) return fields[key];
  // Searched before this object's own sentences, so a class named further in wins over a general
  // message outside. For { payload: { detail: { docs_topic: 'GPU_OOM' } } } the payload is read at
  // depth 1 and the detail at depth 2, which gives GPU_OOM.
  for (const key of ['payload', 'detail']) {
    const topic = failureTopicOf(fields[key], depth + 1);
    if (topic) return topic;
  }
  // These count only as text; an object under one of these names isn't entered. Each is tried in
  // turn, so a `reason` without a known sentence still leaves `message` and `error` to be read.
  for (const key of ['reason', 'message', 'error']) {
    const topic = typeof fields[key] === 'string' ? failureTopicOf(fields[key], depth + 1) : undefined;
    if (topic) return topic;
  }
  return undefined;
}
