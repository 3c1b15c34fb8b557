import { useDeferredValue } from 'react';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import { useTranslation } from '#page/i18n/index.ts';

export function CharacterCount({ store }: { store: Omit<StoreApi<{ text: string }>, 'setState'> }) {
  const { t } = useTranslation();
  // Drawn after the letter: a change beside a long script has it laid out twice.
  const count = useDeferredValue(useStore(store, ({ text }) => text.length));
  return <p className="pt-3 pb-6 text-xs text-muted-foreground tabular-nums">{t('clone.characters', { count })}</p>;
}
