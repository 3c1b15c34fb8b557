/**
 * Names the four states that an engine can be shown in.
 */
export default {
  idle: 'Idle',
  loading: 'Loading…',
  ready: 'Ready',
  working: 'Working…',
} as const;
