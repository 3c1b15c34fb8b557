/**
 * Supplies the English wording for model downloads, from waiting and progress to the finished,
 * failed and cancelled states. The texts that begin with next each pair a cause of failure with a
 * remedy. Placeholders are filled as they come, so rate must already carry its unit: 3 MB reads 3
 * MB/s.
 */
export default {
  activeCount: 'Downloads running: {{count}}',
  bytes: '{{done}} of {{total}}',
  cancelled: 'Download cancelled',
  cancelling: 'Cancelling…',
  downloadAgain: 'Download again',
  downloading: 'Downloading…',
  downloadingPct: 'Downloading: {{pct}}',
  downloads: 'Downloads',
  eta: '{{time}} left',
  failed: 'Download failed',
  finishing: 'Checking and installing…',
  nextDisk: 'The disk is full. Free some space, or move the models under Settings → Storage, then try again.',
  nextGated:
    'This model needs access on Hugging Face. Ask for it on the model page, add a token under Settings → Credentials, then try again.',
  nextMemory: 'This computer does not have enough memory. Choose Fast under Settings → Performance, then try again.',
  nextNetwork:
    'The download server does not answer. Check your connection, the proxy under Settings → Network and the mirror under Settings → Models, then try again.',
  queued: 'Waiting to start…',
  ready: 'Ready to use',
  speed: '{{rate}}/s',
} as const;
