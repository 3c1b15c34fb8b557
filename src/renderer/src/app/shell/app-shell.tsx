import { useEffect, type ReactNode } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { whenFirstDrawn } from '#page/lib/after-drawing.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { isGuest } from '#page/lib/guest.ts';
import { useInSettings } from '#page/lib/pages/shown-path.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { FirstRun } from '../first-run/first-run.tsx';
import { BackendGate } from '../gate/backend-gate.tsx';
import { slots } from '../slots.tsx';
import { AccountCorner } from './account-corner.tsx';

/** Comes while the backend starts: until then the gate stands in its place. */
const Studio = retryableLazy(async () => ({ default: (await import('./studio.tsx')).Studio }));

const NowPlayingDock = latePart(
  async () => (await import('#page/components/media/now-playing-dock.tsx')).NowPlayingDock,
);

/** At once: who reads that nothing is saved may quit next, and then has to be asked. */
const SaveTroubleAndQuestions = latePart(async () => {
  const [{ SaveTrouble }, { QuitQuestion }, { LeavingQuestion }] = await Promise.all([
    import('../notices/save-trouble.tsx'),
    import('../notices/quit-question.tsx'),
    import('../notices/leaving-question.tsx'),
  ]);
  return () => (
    <>
      <SaveTrouble />
      <QuitQuestion />
      <LeavingQuestion />
    </>
  );
});
const OwnerAway = latePart(async () => (await import('../guest/owner-away.tsx')).OwnerAway);

/** By itself, so that a change of page doesn't draw the whole frame anew. */
function Gate({ children }: { children: ReactNode }) {
  const inSettings = useInSettings();
  const { agentDock: AgentDock } = slots;
  return (
    <BackendGate exempt={inSettings} repairDock={<AgentDock />}>
      <FirstRun inSettings={inSettings}>{children}</FirstRun>
    </BackendGate>
  );
}

/** What the window shows around every page: the studio, or what stands in its place. */
export function AppShell() {
  useEffect(() => {
    // What fails is tried again, and told, when the studio is to show.
    whenFirstDrawn()
      .then(Studio.preload)
      .catch(() => {});
  }, []);
  return (
    // Clipped, not hidden: what is hidden can still be scrolled to, and would push the title bars out of the window.
    <div className="relative flex h-dvh flex-col overflow-clip">
      <div className="flex min-h-0 flex-1">
        <Gate>
          <Studio />
        </Gate>
      </div>
      <NowPlayingDock />
      <SaveTroubleAndQuestions />
      {isGuest() && <OwnerAway />}
      <AccountCorner notificationsEnabled={useBackendReachable() && !isGuest()} />
    </div>
  );
}
