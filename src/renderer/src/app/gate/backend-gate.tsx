import { Activity, useLayoutEffect, useRef, useState, type ReactNode } from 'react';
import { useRunningSeconds } from '#page/lib/hooks/use-running-seconds.ts';
import { isBackendBusy, isBackendReachable } from '#page/lib/backend/stage.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { GateScreen } from './gate-screen.tsx';
import { BackendOfflineBar } from './offline-bar.tsx';

interface BackendGateProps {
  /** Settings pages show whatever the backend does. */
  exempt: boolean;
  repairDock: ReactNode;
  children: ReactNode;
}

/**
 * Holds the studio back until its speech backend answers. Once open, the studio is never taken down again: while the
 * backend is away it waits under the gate's screen, out of sight and reach, with everything that was being written.
 */
export function BackendGate({ exempt, repairDock, children }: BackendGateProps) {
  const status = useBackendStatus();
  const reachable = isBackendReachable(status.stage);
  const [returning, setReturning] = useState(false);
  if (reachable && !returning) setReturning(true);
  const open = reachable || exempt;
  const busy = isBackendBusy(status.stage);
  const busySeconds = useRunningSeconds(busy);
  useFocusReturn(open);

  return (
    <>
      {(open || returning) && <Activity mode={open ? 'visible' : 'hidden'}>{children}</Activity>}
      {!open && <GateScreen returning={returning} repairDock={repairDock} />}
      {busy && !exempt && <BackendOfflineBar remote={status.remote} seconds={busySeconds} />}
    </>
  );
}

/** Whoever was writing when the backend went goes on writing when it is back. */
function useFocusReturn(open: boolean) {
  const held = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (!open) return;
    if (held.current instanceof HTMLElement && document.activeElement === document.body) held.current.focus();
    // Runs as the studio is being hidden, when the focus is still where it was.
    return () => void (held.current = document.activeElement);
  }, [open]);
}
