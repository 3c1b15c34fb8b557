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
      <div className="flex min-w-0 flex-1 max-[33rem]:@container/workspace">
        {/* On a phone the library stands above the page. */}
        <div className="flex min-w-0 flex-1 max-[33rem]:flex-col">
          <ContextSidebar />
          <main
            data-slot="workspace-content"
            data-usable="now"
            className="@container/workspace flex min-h-0 min-w-0 flex-1 flex-col"
          >
            <div
              data-slot="page"
              className="relative flex min-h-0 flex-1 flex-col overflow-clip low:overflow-x-hidden low:overflow-y-auto low:scroll-pt-(--bar)"
            >
              <Outlet />
            </div>
            <PageArrival />
            <UsageQuestion />
            <AgentDock />
          </main>
        </div>
      </div>
    </>
  );
}
