/**
 * Labels the memory menu, where clearing caches and unloading models are separate actions.
 */
export default {
  flush_caches: 'Clear caches',
  memory_management: 'Memory',
  no_models: 'No models loaded',
  unload: 'Unload',
  unload_all_flush: 'Unload all + clear caches',
} as const;
