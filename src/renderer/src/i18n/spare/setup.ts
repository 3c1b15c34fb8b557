/**
 * A single label for the step that installs models.
 */
export default {
  install_models: 'Install models',
} as const;
