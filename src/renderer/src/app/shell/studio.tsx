import { Outlet } from '@tanstack/react-router';
import { latePart } from '#page/components/late-part.tsx';
import { PageArrival } from '../effects/page-arrival.ts';
import { StudioKeys } from '../effects/studio-keys.ts';
import { WorkspaceSidebar } from '../navigation/workspace-sidebar.tsx';
import { slots } from '../slots.tsx';
import { ContextSidebar } from './context-sidebar.tsx';

const CommandPalette = latePart(async () => (await import('../palette/command-palette.tsx')).CommandPalette);

/** The studio's frame around every page. */
export function Studio() {
  const { usageQuestion: UsageQuestion, agentDock: AgentDock } = slots;
  return (
    <>
      <StudioKeys />
      <CommandPalette />
      <WorkspaceSidebar />
      <ContextSidebar />
      <main
        data-slot="workspace-content"
        data-usable="now"
        className="@container/workspace flex min-w-0 flex-1 flex-col"
      >
        <div data-slot="page" className="flex min-h-0 flex-1 flex-col overflow-clip">
          <Outlet />
        </div>
        <PageArrival />
        <UsageQuestion />
        <AgentDock />
      </main>
    </>
  );
}
