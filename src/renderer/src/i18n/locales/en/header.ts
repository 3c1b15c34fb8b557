export default {
  flush_caches: 'Flush caches',
  memory_management: 'Memory management',
  no_models: 'No models',
  unload: 'Unload',
  unload_all_flush: 'Unload all flush',
} as const;
