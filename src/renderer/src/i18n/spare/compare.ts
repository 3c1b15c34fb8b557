/**
 * Words the comparison of two voices, from preparing them to hearing both; message carries the
 * cause when playback fails.
 */
export default {
  close: 'Close comparison',
  close_btn: 'Close',
  comparing: 'Comparing…',
  comparison_complete: 'Both voices are ready',
  desc: 'Hear two voices side by side to choose between them. You can go on working meanwhile.',
  play_failed: 'The voice could not be played: {{message}}',
  preparing_voice: 'Preparing voice…',
} as const;
