/**
 * Words the queue for dubbing several videos, from choosing files and languages to a cancelled or
 * deleted dub. The runtime groups the digits of count from 1000 on.
 */
export default {
  add_to_queue_title: 'Add videos to the queue',
  back: '← Back',
  clone_profiles: 'Cloned voices',
  drop_formats: 'MP4 · MOV · MKV · WEBM',
  drop_hint_text: 'Drop videos here, or click to choose them',
  files_kicker: 'Files ({{count}})',
  job_cancelled: 'Dub cancelled',
  job_deleted: 'Dub deleted',
  select_files_langs: 'Choose videos and languages',
  title: 'Batch dubbing',
  watch_unsupported:
    'Only the desktop application and browsers based on Chromium can watch a folder. Use “Add videos” instead.',
} as const;
