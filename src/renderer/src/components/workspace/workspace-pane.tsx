import { ChevronsRight, X } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, type KeyboardEvent, type ReactNode, type RefObject } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useMediaQuery } from '#page/lib/hooks/use-media-query.ts';
import { isImeComposing } from '#page/lib/ime.ts';
import { usePaneSpace } from '#page/lib/layout/use-page-foot.ts';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';
import { takeLibraryRoom } from '#page/lib/layout/workspace-layout.ts';
import { IconTool } from './icon-tool.tsx';
import { PaneHeading } from './pane-heading.tsx';
import { ResizeHandle } from './resize-handle.tsx';

const LAYOUTS = {
  editor: { storageKey: 'ondrelle.editor-width', minimum: 380, initial: 540, maximum: 760, reserve: 520 },
  inspector: { storageKey: 'ondrelle.inspector-width', minimum: 304, initial: 400, maximum: 560, reserve: 320 },
  /** Beside something that is as wide as it can be. */
  details: { storageKey: 'ondrelle.details-width', minimum: 304, initial: 344, maximum: 560, reserve: 320 },
} as const;

interface WorkspacePaneProps {
  title: string;
  /** What it is to a screen reader, when that isn't its title. */
  label?: string;
  icon?: ReactNode;
  children: ReactNode;
  /** Stays below the content while it scrolls. */
  footer?: ReactNode;
  onClose: () => void;
  /** Work in it must end first. */
  busy?: boolean;
  /** It folds away rather than closes: what it shows stays. */
  collapsible?: boolean;
  /** It stands below the page's title bar and has none of its own. */
  belowHeader?: boolean;
  layout?: keyof typeof LAYOUTS;
  /** It leaves the focus where it is: its owner moves it. */
  keepsFocus?: boolean;
  /** Escape closes it, unless a control in it has a use for the key. */
  closesOnEscape?: boolean;
  className?: string;
}

/** A page's pane at its other side, for one thing to look at or to edit. */
export function WorkspacePane({
  title,
  label = title,
  icon,
  children,
  footer,
  onClose,
  busy = false,
  collapsible = false,
  belowHeader = false,
  layout = 'inspector',
  keepsFocus = false,
  closesOnEscape = false,
  className,
}: WorkspacePaneProps) {
  const { t } = useTranslation();
  const { host, size: width, separatorProps } = usePaneResize({ side: 'right', ...LAYOUTS[layout] });
  const heading = useFocusWhileOpen(host, title, !keepsFocus);
  usePaneSpace(host);
  useRoomOfLibrary();
  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    // A menu that lies in front of the pane closes first.
    const within = event.target instanceof Node && event.currentTarget.contains(event.target);
    if (event.key === 'Escape' && within && !event.defaultPrevented && !isImeComposing(event)) onClose();
  }
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- a key for the close button in it
    <aside
      ref={host}
      aria-label={label}
      data-slot="workspace-pane"
      data-layout={layout}
      className="relative flex h-full shrink-0 flex-col border-s @max-[44rem]/workspace:w-full! @max-[44rem]/workspace:border-s-0"
      style={{ width }}
      onKeyDown={closesOnEscape ? onKeyDown : undefined}
    >
      <ResizeHandle label={title} edge="start" {...separatorProps} />
      <PaneHeading
        ref={heading}
        title={title}
        icon={icon}
        actions={
          <IconTool
            label={collapsible ? t('paneActions.collapse') : t('common.close')}
            disabled={busy}
            onClick={onClose}
          >
            {collapsible ? <ChevronsRight className="turns" /> : <X />}
          </IconTool>
        }
        titleBar={!belowHeader}
        className={belowHeader ? 'border-b-0' : undefined}
      />
      <div
        className={cn(
          // Labels for screen readers scroll with what they belong to, and the agent's tab at the edge covers nothing.
          'gives-way relative @container/pane min-h-0 flex-1 overflow-y-auto p-4 pe-6',
          // What gets the focus isn't hidden by a foot that the content has.
          'scroll-pb-16',
          belowHeader && 'pt-0',
          className,
        )}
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
  useEffect(() => (narrow ? takeLibraryRoom() : undefined), [narrow]);
}

/** What opens at the page's other end gets the focus, and gives it back. */
function useFocusWhileOpen(host: RefObject<HTMLElement | null>, title: string, enabled: boolean) {
  const heading = useRef<HTMLHeadingElement>(null);
  useLayoutEffect(() => {
    const pane = enabled && host.current;
    const opener = document.activeElement;
    // A pane that comes with the page leaves the focus alone.
    if (!pane || !(opener instanceof HTMLElement) || opener === document.body || pane.contains(opener)) return;
    heading.current?.focus({ preventScroll: true });
    return () => {
      const { activeElement } = document;
      if (activeElement !== document.body && !pane.contains(activeElement)) return;
      const giveBack = () => opener.focus({ preventScroll: true });
      giveBack();
      // In a narrow window the page is back only once the pane has gone.
      queueMicrotask(() => document.activeElement === document.body && giveBack());
    };
  }, [host, title, enabled]);
  return heading;
}
