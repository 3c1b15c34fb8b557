import { Activity, useState, type ReactNode } from 'react';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { setupWasCompleted } from '#page/lib/setup-progress.ts';

const SetupGate = retryableLazy(async () => ({ default: (await import('./setup-gate.tsx')).SetupGate }));

/** The studio, but before it whoever has never been in it is led through the first start. Settings are open to anyone. */
export function FirstRun({ inSettings, children }: { inSettings: boolean; children: ReactNode }) {
  const [completed, setCompleted] = useState(setupWasCompleted);
  if (completed) return children;
  return (
    <>
      <Activity mode={inSettings ? 'hidden' : 'visible'}>
        <SetupGate onComplete={() => setCompleted(true)} />
      </Activity>
      {inSettings && children}
    </>
  );
}
