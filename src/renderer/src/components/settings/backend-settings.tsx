import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { isBackendReachable } from '#page/lib/backend/stage.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { Callout } from '../ui/callout.tsx';

/**
 * For settings that only the backend knows. While there is none, its state stands in their place; what was typed into
 * them stays.
 */
export function BackendSettings({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  const { stage, port } = useBackendStatus();
  const reachable = isBackendReachable(stage);
  return (
    <>
      {!reachable && <Callout tone="warning" title={t(`backend.${stage}`, { port })} />}
      <div className={cn(reachable ? 'contents' : 'hidden')}>{children}</div>
    </>
  );
}
