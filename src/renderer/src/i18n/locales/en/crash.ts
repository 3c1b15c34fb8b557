export default {
  field_exit: 'Field exit',
  field_uptime: 'Field uptime',
  field_version: 'Field version',
  field_when: 'Field when',
  no_stderr: 'No stderr',
  uptime_value: 'Uptime value {{count}}',
  view: 'View',
} as const;
