import { DirectionProvider } from '@base-ui/react/direction-provider';
import { Tooltip } from '@base-ui/react/tooltip';
import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';

/** What the controls need around the application: the direction of writing and shared tooltip timing. */
export function KitProvider({ children }: { children: ReactNode }) {
  const { i18n } = useTranslation();
  return (
    <DirectionProvider direction={i18n.dir(i18n.language)}>
      <Tooltip.Provider delay={0}>{children}</Tooltip.Provider>
    </DirectionProvider>
  );
}
