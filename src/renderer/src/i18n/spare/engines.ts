/**
 * Names the engine in use, or says that none is selected.
 */
export default {
  active: 'Engine: {{name}}',
  none: 'No engine selected',
} as const;
