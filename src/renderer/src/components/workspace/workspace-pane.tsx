import { ChevronsRight, X } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, type ReactNode, type RefObject } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useMediaQuery } from '#page/lib/hooks/use-media-query.ts';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { IconTool } from './icon-tool.tsx';
import { PaneHeading } from './pane-heading.tsx';
import { ResizeHandle } from './resize-handle.tsx';

const LAYOUTS = {
  editor: { storageKey: 'ondrelle.editor-width', minimum: 380, initial: 540, maximum: 760, reserve: 520 },
  inspector: { storageKey: 'ondrelle.inspector-width', minimum: 304, initial: 400, maximum: 560, reserve: 320 },
} as const;

interface WorkspacePaneProps {
  title: string;
  icon?: ReactNode;
  children: ReactNode;
  /** Stays below the content while it scrolls. */
  footer?: ReactNode;
  onClose: () => void;
  /** It folds away rather than closes: what it shows stays. */
  collapsible?: boolean;
  /** It stands below the page's title bar and has none of its own. */
  belowHeader?: boolean;
  layout?: keyof typeof LAYOUTS;
  className?: string;
}

/** A page's pane at its other side, for one thing to look at or to edit. */
export function WorkspacePane({
  title,
  icon,
  children,
  footer,
  onClose,
  collapsible = false,
  belowHeader = false,
  layout = 'inspector',
  className,
}: WorkspacePaneProps) {
  const { t } = useTranslation();
  const { host, width, separatorProps } = usePaneResize({ side: 'right', ...LAYOUTS[layout] });
  const heading = useFocusWhileOpen(host, title);
  useRoomOfLibrary();
  return (
    <aside
      ref={host}
      aria-label={title}
      data-slot="workspace-pane"
      data-layout={layout}
      className="relative flex h-full shrink-0 flex-col border-s @max-[44rem]/workspace:w-full! @max-[44rem]/workspace:border-s-0"
      style={{ width }}
    >
      <ResizeHandle label={title} edge="start" {...separatorProps} />
      <PaneHeading
        ref={heading}
        title={title}
        icon={icon}
        actions={
          <IconTool label={collapsible ? t('paneActions.collapse') : t('common.close')} onClick={onClose}>
            {collapsible ? <ChevronsRight className="turns" /> : <X />}
          </IconTool>
        }
        titleBar={!belowHeader}
        className={belowHeader ? 'border-b-0' : undefined}
      />
      <div
        className={cn('gives-way @container/pane min-h-0 flex-1 overflow-y-auto p-4', belowHeader && 'pt-0', className)}
      >
        {children}
      </div>
      {footer && <div className="shrink-0 border-t px-4 py-3">{footer}</div>}
    </aside>
  );
}

/** In a window too narrow for library, page and pane, the library makes room. */
function useRoomOfLibrary() {
  const narrow = useMediaQuery('(max-width: 1080px)');
  useEffect(() => {
    if (!narrow) return;
    setWorkspace({ libraryAside: true });
    return () => setWorkspace({ libraryAside: false });
  }, [narrow]);
}

/** What opens at the page's other end gets the focus, and gives it back. */
function useFocusWhileOpen(host: RefObject<HTMLElement | null>, title: string) {
  const heading = useRef<HTMLHeadingElement>(null);
  useLayoutEffect(() => {
    const pane = host.current;
    const opener = document.activeElement;
    // A pane that comes with the page leaves the focus alone.
    if (!pane || !(opener instanceof HTMLElement) || opener === document.body || pane.contains(opener)) return;
    heading.current?.focus({ preventScroll: true });
    return () => {
      if (!pane.contains(document.activeElement)) return;
      const giveBack = () => opener.focus({ preventScroll: true });
      giveBack();
      // In a narrow window the page is back only once the pane has gone.
      queueMicrotask(() => document.activeElement === document.body && giveBack());
    };
  }, [host, title]);
  return heading;
}
