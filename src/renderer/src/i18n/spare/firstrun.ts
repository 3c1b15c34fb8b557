/**
 * A single heading for the stage that deals with models and engines.
 */
export default {
  stage_models: 'Models and engines',
} as const;
