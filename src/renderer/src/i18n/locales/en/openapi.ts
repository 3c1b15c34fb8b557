export default {
  copied: 'Copied',
  copy_failed: 'Copy failed',
  copy_url: 'Copy url',
  open_raw: 'Open raw',
  title: 'Title',
  unreachable_body: 'Unreachable body {{url}}',
  unreachable_title: 'Unreachable title',
} as const;
