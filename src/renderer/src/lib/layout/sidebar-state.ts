import { useMediaQuery } from '../hooks/use-media-query.ts';
import { useKnownPath, useShownPath } from '../pages/shown-path.ts';
import { lacksLibraryRoom, setWorkspace, useWorkspace } from './workspace-layout.ts';

/**
 * Whether the navigation is wide or slim here. It folds by itself beside a page's own panel and in narrow windows;
 * opened by hand it stays open in that place and width only, closed by hand it stays closed everywhere.
 */
export function useWorkspaceSidebarState() {
  const { libraryOpen, expandedLibraryContext, autoCollapseSidebar } = useWorkspace();
  const compactViewport = useMediaQuery('(max-width: 1200px)');
  const secondaryWorkspace = useKnownPath();
  const context = `${useShownPath()}:${compactViewport}`;
  const forceExpanded = expandedLibraryContext === context;
  const folds = autoCollapseSidebar && (secondaryWorkspace || compactViewport);
  return {
    compact: !libraryOpen || (folds && !forceExpanded),
    compactViewport,
    forceExpanded,
    secondaryWorkspace,
    setOpen: (open: boolean) =>
      setWorkspace({
        libraryOpen: open,
        libraryAside: lacksLibraryRoom(),
        expandedLibraryContext: open ? context : null,
      }),
  };
}
