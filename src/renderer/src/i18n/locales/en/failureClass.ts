/**
 * Maps a named class of failure to one message that says what went wrong and, mostly, what to do
 * next. The key is the link to whoever looks up the text, so renaming one here breaks a lookup by
 * the old name. No message has a placeholder; details such as the reason for a failed import are
 * left to the backend log. Near neighbours stay separate because their remedies differ: an
 * interrupted model download continues on a new try, while a damaged model file may need a
 * reinstall, and a dropped connection suggests going without a VPN, while a failed handshake
 * points to a proxy or antivirus program.
 */
export default {
  appimage_webkit_whitescreen: 'The window stayed blank. Start Ondrelle with WEBKIT_DISABLE_DMABUF_RENDERER=1.',
  broken_venv: 'The backend’s Python environment is damaged. Restart Ondrelle to rebuild it.',
  clone_reference_missing: 'This voice has no clip. Choose another voice, or add a few seconds of clear speech.',
  compute_type_unsupported:
    'Your graphics card does not support this precision. Choose the processor or another device.',
  diarization_load_failed:
    'The speaker recognition model could not be loaded. See the backend log for the reason, then try again.',
  diarization_model_missing: 'The speaker recognition model is not installed. Install or repair it, then try again.',
  gatekeeper_quarantine: 'macOS blocked Ondrelle. Remove the quarantine mark with xattr -cr, then open Ondrelle again.',
  hf_auth_failed:
    'Hugging Face refused access. Add a valid token. If the model asks for it, accept its conditions there too.',
  hf_mirror_unreachable:
    'The Hugging Face mirror does not answer. Check the mirror setting, or use the official address.',
  input_too_short: 'The text or the clip is too short for this engine. Add a few words, or use a longer clip.',
  invalid_media_file: 'This media file is damaged or incomplete. Choose one that plays, or download it again.',
  media_tool_missing: 'ffmpeg is missing. Download or repair it under Settings → Audio tools, then try again.',
  model_cache_corrupt: 'A model file is damaged. Try again to repair it. If that does not help, reinstall the model.',
  model_download_interrupted: 'A model download was interrupted. Try again: it continues where it stopped.',
  os_invalid_argument:
    'The system refused to write a temporary file. Check that the temporary folder exists and has free space.',
  pkg_resources_missing:
    'A file of the Python installation is missing; antivirus programs often remove it. Reinstall setuptools, then restart Ondrelle.',
  pockettts_gated_weights: 'PocketTTS needs access on Hugging Face. Accept its conditions there, then add your token.',
  pyannote_license_required:
    'The speaker recognition model needs your consent. Accept its licence on Hugging Face, then add your token.',
  socks_proxy_support_missing: 'The SOCKS proxy that is set up is not supported. Update Ondrelle, or remove the proxy.',
  ssl_handshake_failure:
    'A proxy or an antivirus program reads secure connections. Update Ondrelle, or allow Ondrelle in that program.',
  tls_connection_dropped: 'The secure connection was cut. Try again; if that does not help, try without a VPN.',
  transformers_import: 'A part of the speech engine could not be loaded. The backend log says why.',
  unsupported_video_url: 'This link does not lead to a video. Paste the link of the video itself, or upload the file.',
  video_download_bot_check: 'YouTube wants you to sign in. Add a cookies.txt file in Dubbing, or upload the video.',
  video_download_network: 'The video download was interrupted. Try again; if that does not help, check your network.',
  video_download_os_error:
    'The video could not be saved. Check that there is free space and that Ondrelle can write to its data folder.',
  video_drm_protected: 'This video is copy-protected and cannot be downloaded. Try again later, or upload the file.',
  windows_paging_file_too_small:
    'Windows needs a larger paging file for this model. Set it to at least 32 GB and restart, or use a smaller engine.',
  windows_untrusted_mount:
    'Windows blocked a folder on a drive that it does not trust. Move the data folder to a normal local drive.',
} as const;
