import type { ReactNode } from 'react';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { useInSettings, useShownPath } from '#page/lib/pages/shown-path.ts';
import { Button } from './ui/button.tsx';

interface WorkPillProps {
  /** Where it goes on, and is seen without this. */
  to: WorkspaceAddress;
  children: ReactNode;
}

/** In the window's corner while something goes on that needs the person, wherever they are. */
export function WorkPill({ to, children }: WorkPillProps) {
  const away = useShownPath() !== to;
  const inSettings = useInSettings();
  // Without the backend no other page can be gone to.
  const pagesShow = useBackendReachable() || inSettings;
  if (!away || !pagesShow) return null;
  return (
    <Button variant="outline" size="sm" render={<PageLink to={to} />}>
      <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-primary" />
      {children}
    </Button>
  );
}
