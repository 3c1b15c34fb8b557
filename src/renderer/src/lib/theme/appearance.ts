import { parseRecord } from '#shared/utils/parse-record.ts';
import { storedStore } from '#page/lib/storage/stored-store.ts';

export const appearanceScales = [90, 100, 110, 125] as const;

export type Appearance = { font: 'inter' | 'system'; glass: boolean; scale: (typeof appearanceScales)[number] };

export const APPEARANCE_KEY = 'ondrelle.appearance';
const SYSTEM_FONTS = '-apple-system, BlinkMacSystemFont, "Segoe UI", system-ui, sans-serif';

export function parseAppearance(raw: string | null): Appearance {
  const stored = parseRecord(raw);
  return {
    font: stored['font'] === 'system' ? 'system' : 'inter',
    glass: stored['glass'] !== false,
    scale: appearanceScales.find((scale) => scale === stored['scale']) ?? 100,
  };
}

function applyAppearance({ font, glass, scale }: Appearance): void {
  const root = document.documentElement;
  root.dataset['glass'] = String(glass);
  root.style.fontSize = `${scale}%`;
  root.style.setProperty('--font-sans', font === 'inter' ? `"Inter Variable", ${SYSTEM_FONTS}` : SYSTEM_FONTS);
}

const store = storedStore(APPEARANCE_KEY, parseAppearance);
store.subscribe(applyAppearance);

export function updateAppearance(patch: Partial<Appearance>): void {
  store.save(parseAppearance(JSON.stringify({ ...store.getState(), ...patch })));
}

/** One step along the scales, or back to 100 % with 0. */
export function stepAppearanceScale(direction: -1 | 0 | 1): void {
  const at = appearanceScales.indexOf(store.getState().scale);
  const scale = direction === 0 ? 100 : appearanceScales[at + direction];
  if (scale) updateAppearance({ scale });
}

export function useAppearance() {
  return { ...store.use(), update: updateAppearance };
}

applyAppearance(store.getState());
