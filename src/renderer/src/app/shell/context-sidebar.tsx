import { LibraryBig } from 'lucide-react';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { slots } from '../slots.tsx';
import { workspaces } from '../workspaces.ts';

/** The library beside the pages that make speech. */
export function ContextSidebar() {
  const { t } = useTranslation();
  const path = useShownPath();
  const { libraryOpen, libraryAside } = useWorkspace();
  if (!workspaces.some((workspace) => workspace.library && workspace.path === path)) return null;
  const { library: Library } = slots;
  return (
    <SecondarySidebar
      title={t('nav.voice')}
      icon={<LibraryBig />}
      variant="library"
      className="overflow-hidden p-0 [scrollbar-gutter:auto]"
      collapsed={!libraryOpen || libraryAside}
      onCollapsedChange={(collapsed) => setWorkspace({ libraryOpen: !collapsed })}
    >
      <Library />
    </SecondarySidebar>
  );
}
