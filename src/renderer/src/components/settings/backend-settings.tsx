import { RetryButton } from '#page/components/retry-button.tsx';
import { useState, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { isBackendFailed, isBackendReachable } from '#page/lib/backend/stage.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { Callout } from '../ui/callout.tsx';

/**
 * For settings that only the backend knows. While there is none, its state stands in their place; what was typed into
 * them stays. `silent`: the page has told the state already.
 */
export function BackendSettings({ silent = false, children }: { silent?: boolean; children: ReactNode }) {
  const reachable = isBackendReachable(useBackendStatus().stage);
  return (
    <>
      {!silent && <MissingBackend />}
      <div className={cn(reachable ? 'contents' : 'hidden')}>{children}</div>
    </>
  );
}

/** Why there is no backend, and the way to have it back; nothing while there is one. */
export function MissingBackend(look: { asRow?: boolean; className?: string }) {
  const { t } = useTranslation();
  const status = useBackendStatus();
  const { stage, port } = status;
  if (isBackendReachable(stage)) return null;
  return (
    <Callout
      tone="warning"
      title={t(`backend.${stage}`, { port })}
      actions={isBackendFailed(stage) && <BackendRetry status={status} />}
      {...look}
    />
  );
}

function BackendRetry({ status }: { status: BackendStatus }) {
  const [asked, setAsked] = useState<BackendStatus>();
  const retry = () => {
    setAsked(status);
    // What comes of it is told by the next state.
    getBridge()
      ?.backend.restart()
      .catch(() => setAsked(undefined));
  };
  return <RetryButton disabled={asked === status} onClick={retry} />;
}
