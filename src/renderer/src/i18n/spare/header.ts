/**
 * A single label for the models that are loaded now.
 */
export default {
  loaded_models: 'Loaded models',
} as const;
