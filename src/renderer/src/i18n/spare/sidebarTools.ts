/**
 * Explains the tool list, and that a tool may load only when used.
 */
export default {
  help: 'Choose a tool to set it up or change its model.',
  onDemand: 'Loads when it is used',
} as const;
