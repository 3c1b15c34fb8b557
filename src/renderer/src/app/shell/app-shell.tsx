import { Outlet } from '@tanstack/react-router';
import type { ReactNode } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { StudioKeys } from '../effects/studio-keys.ts';
import { FirstRun } from '../first-run/first-run.tsx';
import { BackendGate } from '../gate/backend-gate.tsx';
import { WorkspaceSidebar } from '../navigation/workspace-sidebar.tsx';
import { slots } from '../slots.tsx';
import { AccountCorner } from './account-corner.tsx';
import { ContextSidebar } from './context-sidebar.tsx';

const CommandPalette = latePart(async () => (await import('../palette/command-palette.tsx')).CommandPalette);

const NowPlayingDock = latePart(
  async () => (await import('#page/components/media/now-playing-dock.tsx')).NowPlayingDock,
);

const SaveTrouble = latePart(async () => (await import('../notices/save-trouble.tsx')).SaveTrouble);

/** By itself, so that a change of page doesn't draw the whole frame anew. */
function Gate({ children }: { children: ReactNode }) {
  const inSettings = /^\/settings(\/|$)/.test(useShownPath());
  const { agentDock: AgentDock } = slots;
  return (
    <BackendGate exempt={inSettings} repairDock={<AgentDock />}>
      <FirstRun inSettings={inSettings}>{children}</FirstRun>
    </BackendGate>
  );
}

/** The studio's frame around every page. */
export function AppShell() {
  const { agentDock: AgentDock } = slots;
  return (
    // Clipped, not hidden: what is hidden can still be scrolled to, and would push the title bars out of the window.
    <div className="relative flex h-dvh flex-col overflow-clip">
      <div className="flex min-h-0 flex-1">
        <Gate>
          <StudioKeys />
          <CommandPalette />
          <WorkspaceSidebar />
          <ContextSidebar />
          <main data-slot="workspace-content" className="@container/workspace flex min-w-0 flex-1 flex-col">
            <div className="flex min-h-0 flex-1 flex-col overflow-clip">
              <Outlet />
            </div>
            <AgentDock />
          </main>
        </Gate>
      </div>
      <NowPlayingDock />
      <SaveTrouble />
      <AccountCorner notificationsEnabled={useBackendReachable()} />
    </div>
  );
}
