/**
 * Helps when setup stalls, with a connection check, the log to share and a smaller CPU install.
 * rate is a bare figure, since KB/s stands in the text: 800 reads 800 KB/s. The 15 seconds and
 * five minutes are fixed words, so they must follow the timers they describe.
 */
export default {
  check_connection: 'Check connection',
  check_failed: 'The check of {{host}} did not finish. See the setup log for details.',
  check_hint:
    'Downloads a small sample from the package server, for 15 seconds at most. Nothing is uploaded. A good result does not promise that the whole download works.',
  check_ok: '{{host}} answered at {{rate}} KB/s',
  check_unavailable: 'No package is being downloaded, so there is nothing to check yet.',
  checking: 'Checking…',
  connection_error: 'The connection to the package server failed. Retry to continue: finished downloads are kept.',
  discord: 'Ask on Discord',
  download_log: 'Save setup log',
  stalled_hint:
    'The download has made no progress for five minutes. You can wait, cancel and try again, or ask for help. If you ask, save the setup log and share it.',
  title: 'Setup seems stuck',
  use_cpu: 'Install the CPU version',
  use_cpu_hint: 'A much smaller download. Generating speech is slower.',
} as const;
