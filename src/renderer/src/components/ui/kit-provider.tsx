import { DirectionProvider } from '@base-ui/react/direction-provider';
import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { TooltipProvider } from './tooltip.tsx';

/** What the controls need around the application: the direction of writing and shared tooltip timing. */
export function KitProvider({ children }: { children: ReactNode }) {
  const { i18n } = useTranslation();
  return (
    <DirectionProvider direction={i18n.dir(i18n.language)}>
      <TooltipProvider>{children}</TooltipProvider>
    </DirectionProvider>
  );
}
