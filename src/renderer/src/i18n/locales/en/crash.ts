/**
 * Labels the details of the last backend crash; uptime_value expects seconds, so 90 gives "90 s".
 */
export default {
  field_exit: 'Exit code or signal',
  field_uptime: 'Had been running for',
  field_version: 'Backend version',
  field_when: 'Time',
  no_stderr: 'The backend wrote no error messages.',
  uptime_value: '{{count}} s',
  view: 'Last crash',
} as const;
