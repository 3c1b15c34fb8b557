import { onTestFinished } from 'vitest';
import { settingsSections, type SettingsSectionEntry } from '#page/features/settings/sections.ts';

/** Leaves the settings with pages at these paths alone until the test ends. */
export function haveSettingsPages(...paths: SettingsSectionEntry['to'][]): void {
  const table = settingsSections as SettingsSectionEntry[];
  const pages = paths.map((to) => ({ ...table[0]!, to }));
  const real = table.splice(0, table.length, ...pages);
  onTestFinished(() => void table.splice(0, table.length, ...real));
}
