/**
 * Turns failures of generation, transcription and file handling into sentences that say what
 * happened and, for the most part, what to do next. The ignored_ texts differ: they list details
 * that were left out of a request. Figures arrive without units, so a duration of 32 and a max of
 * 20 read as 32 s and 20 s, and a status of 504 as HTTP 504. Many remedies lead to a page by its
 * visible title, as in Settings → Models, so renaming a page means changing these texts too.
 * Limits without a placeholder, such as clips of up to 20 s, must follow the code that sets them.
 */
export default {
  audio_io_failed:
    'An audio file could not be read or saved. Check its format, the free space and the folder’s permissions under Settings → Storage.',
  backend_unreachable: 'The backend does not answer. Wait a moment, then try again.',
  disk_full:
    'The disk is full. Free some space, then try again. Under Settings → Storage you can see what Ondrelle uses and delete temporary files.',
  engine_dependency_missing:
    'A package that this engine needs is missing. Install or repair the engine under Settings → Models, then restart Ondrelle.',
  enter_text: 'Enter text first.',
  error_prefix: 'Something went wrong: {{message}}',
  file_lost: 'The file can no longer be read. It was moved, deleted or changed. Choose it again.',
  generation_in_progress: 'Something is already being generated. Wait for it to finish, then try again.',
  gpu_arch_unsupported:
    'The installed PyTorch does not support your graphics card. Choose the processor under Settings → Performance, or install a matching version.',
  gpu_oom:
    'The graphics card ran out of memory. Free memory, close other programs that use it, or choose a smaller engine.',
  host_memory_exhausted:
    'This computer ran out of memory. Free memory, close other programs, or choose a smaller engine.',
  ignored_conflict: 'Left out, because a Chinese dialect and an English accent cannot be combined: {{items}}',
  ignored_duplicate: 'Left out, because the same detail is already set: {{items}}',
  ignored_unsupported: 'Left out, because the engine does not know it: {{items}}',
  install_speech_model: 'Install speech to text',
  model_not_downloaded: 'The model is not downloaded yet. Install it under Settings → Models.',
  no_audio_track: 'This file has no sound. Choose one that has an audio track.',
  profile_language_rejected:
    'Auto uses the language of the voice ({{language}}), which this engine does not speak. Choose a supported language, change the language of the voice, or use another engine.',
  proxy_gateway_error:
    'A proxy answered instead of the backend (HTTP {{status}}). The backend may still be working. For long takes, raise the proxy’s read time-out (proxy_read_timeout in nginx).',
  reference_stt_missing:
    'The clip has no transcript, and no speech-to-text model is installed to make one. Install one, or type what the clip says (clips of up to 20 s).',
  route_not_found:
    'The running backend does not know {{route}}. Restart Ondrelle, or update Ondrelle and the backend to the same version.',
  source_language_required:
    'Speech to text did not say which language is spoken. Choose the spoken language in Dubbing, or use a model that detects it.',
  timeout:
    'This took too long and was stopped. The model may still be downloading: look at Settings → Models, then try again.',
  too_long:
    'The clip is {{duration}} s long. Without a transcript, this engine accepts {{max}} s at most. Choose a part of it.',
  transcription_media_tool:
    'Transcribing needs ffmpeg, which Ondrelle cannot find or run. Repair it under Settings → Audio tools, or install it: brew install ffmpeg on macOS, the FFmpeg package of winget on Windows, your package manager on Linux. If it is installed elsewhere, set FFMPEG_PATH.',
  transcription_pipe_lost:
    'The backend lost its output channel while transcribing (broken pipe). Restart Ondrelle, then try again.',
  unusable_answer:
    'The answer did not come from the speech backend, or it is damaged. If your network asks you to sign in, do that first, then try again.',
  upload_or_select: 'Add a clip or choose a saved voice first.',
  windows_app_control_blocked:
    'A Windows security policy blocked a file that Ondrelle needs. Ask your administrator to allow Ondrelle’s runtime, then restart Ondrelle.',
} as const;
