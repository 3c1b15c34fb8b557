/**
 * Words the questions asked before work is replaced, bundled or overwritten. saved_elsewhere
 * offers two ways out, overwriting the other device's version or keeping both, and the labels
 * overwrite and save_copy answer to them.
 */
export default {
  begin: 'A new project replaces what you are working on. Save that first if you want to keep it.',
  bundle_changed: '“{{name}}” has changed since it was saved. Only what is saved goes into the bundle.',
  bundle_unchanged: 'Without the changes',
  open: 'Open “{{name}}”? It replaces what you are working on. Save that first if you want to keep it.',
  overwrite: 'Overwrite',
  save_copy: 'Save as copy',
  save_first: 'Save first',
  saved_elsewhere:
    '“{{name}}” was changed on another device after you opened it here. Overwrite that version, or keep both?',
  saved_elsewhere_title: 'Changed on another device',
} as const;
