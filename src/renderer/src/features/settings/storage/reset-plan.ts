import {
  DISK_RESET_SCOPES,
  type DiskResetScope,
  type ResetScope,
  type ResetScopeEntry,
} from '#shared/wire/maintenance.ts';

const [settings, ...others] = DISK_RESET_SCOPES;
/** In the order in which they are listed. */
export const SCOPE_ORDER: readonly ResetScope[] = ['ui_prefs', settings, 'history', ...others];

export const PRESETS = {
  ui: ['ui_prefs'],
  settings: ['ui_prefs', 'settings'],
  assets: ['models', 'engines', 'tools', 'caches'],
  // The history goes with the content.
  everything: ['ui_prefs', ...DISK_RESET_SCOPES],
} as const satisfies Record<string, readonly ResetScope[]>;

export type Preset = keyof typeof PRESETS;
export const PRESET_ORDER = Object.keys(PRESETS) as Preset[];

export const isDiskScope = (scope: ResetScope): scope is DiskResetScope => scope !== 'ui_prefs' && scope !== 'history';

/** The preset that is exactly this selection, in whatever order it was made. */
export const presetOf = (selected: readonly ResetScope[]): Preset | null =>
  PRESET_ORDER.find((preset) => {
    const scopes: readonly ResetScope[] = PRESETS[preset];
    return scopes.length === selected.length && scopes.every((scope) => selected.includes(scope));
  }) ?? null;

export const selectedBytes = (entries: readonly ResetScopeEntry[], selected: readonly ResetScope[]): number =>
  entries
    .filter(({ key, exists }) => exists && selected.includes(key))
    .reduce((total, { size_bytes }) => total + size_bytes, 0);
