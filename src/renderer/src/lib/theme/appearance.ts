/*
 * Keeps font, glass and scale in a stored store and puts them on the document's root element,
 * where style sheets can read them. A change is merged into the current state, parsed like stored
 * text and saved; the subscription then applies it. The last line applies the state that the
 * module starts with.
 */
import * as v from 'valibot';
import { storedStore } from '#page/lib/storage/stored-store.ts';
import { readKept, usually } from '#shared/utils/stored.ts';

export const appearanceScales = [90, 100, 110, 125] as const;

const appearance = v.object({
  font: usually(v.picklist(['inter', 'system']), 'inter'),
  glass: usually(v.boolean(), true),
  scale: usually(v.picklist(appearanceScales), 100),
});

export type Appearance = v.InferOutput<typeof appearance>;

export const APPEARANCE_KEY = 'ondrelle.appearance';
const SYSTEM_FONTS = '-apple-system, BlinkMacSystemFont, "Segoe UI", system-ui, sans-serif';

export const parseAppearance = (raw: string | null): Appearance => readKept(appearance, raw);

function applyAppearance({ font, glass, scale }: Appearance): void {
  const root = document.documentElement;
  root.dataset['glass'] = String(glass);
  // Everything sized in rem grows along: 110 % of a 16px default makes 1rem 17.6px.
  root.style.fontSize = `${scale}%`;
  root.style.setProperty('--font-sans', font === 'inter' ? `"Inter Variable", ${SYSTEM_FONTS}` : SYSTEM_FONTS);
}

export const appearanceStore = storedStore(APPEARANCE_KEY, parseAppearance);
appearanceStore.subscribe(applyAppearance);

export function updateAppearance(patch: Partial<Appearance>): void {
  // A key that the patch sets to undefined covers the current value and is then dropped by JSON,
  // so the parser finds that field missing.
  appearanceStore.save(parseAppearance(JSON.stringify({ ...appearanceStore.getState(), ...patch })));
}

/** One step along the scales, or back to 100 % with 0. */
export function stepAppearanceScale(direction: -1 | 0 | 1): void {
  const at = appearanceScales.indexOf(appearanceStore.getState().scale);
  // From 100, at index 1, a step up gives 110. Below 90 and above 125 the index finds nothing, and
  // nothing is saved.
  const scale = direction === 0 ? 100 : appearanceScales[at + direction];
  if (scale) updateAppearance({ scale });
}

export function useAppearance() {
  return { ...appearanceStore.use(), update: updateAppearance };
}

applyAppearance(appearanceStore.getState());
