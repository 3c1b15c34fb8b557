import { ChevronsLeft, PanelLeftOpen } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useTitleInShell } from '#page/lib/layout/title-in-shell.ts';
import { useTrafficLightInset, useTrafficLights } from '#page/lib/layout/traffic-lights.ts';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';
import { Badge } from '../ui/badge.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '../ui/tabs.tsx';
import { IconTool } from './icon-tool.tsx';
import { ResizeHandle } from './resize-handle.tsx';

/** Widths in pixels; `reserve` is what stays for the page. Panels of one size share the width chosen. */
const SIZES = {
  default: { minimum: 248, initial: 280, maximum: 515, reserve: 480 },
  wide: { minimum: 296, initial: 344, maximum: 616, reserve: 520 },
  spacious: { minimum: 352, initial: 416, maximum: 750, reserve: 560 },
};
const STRIP_WIDTH = 44;

/** How the content of each kind of panel sits in it. */
const VARIANTS = {
  controls: '[&_summary]:min-h-8 [&_summary]:content-center [&_summary]:font-medium [&_h3]:font-medium',
  navigation: 'flex flex-col gap-0.5',
  library:
    '[&_[data-slot=input]]:border-transparent [&_[data-slot=input]]:bg-[color-mix(in_oklab,var(--foreground)_5%,transparent)]',
};

interface SecondarySidebarProps {
  title: string;
  icon: ReactNode;
  children: ReactNode;
  className?: string;
  size?: keyof typeof SIZES;
  variant?: keyof typeof VARIANTS;
  /** A count after the title. */
  meta?: ReactNode;
  /** Stays below the controls while they scroll. */
  footer?: ReactNode;
  /** A second view behind a tab; as a function it is told whether it can be seen. */
  library?: ReactNode | ((visible: boolean) => ReactNode);
  libraryLabel?: string;
  /** Given, the owner holds the state; else the panel does. */
  collapsed?: boolean;
  onCollapsedChange?: (collapsed: boolean) => void;
  /** The tabs take the title's place instead of a row of their own. */
  tabsInHeader?: boolean;
}

/** A page's own panel at its start: resized at its edge, folded to a strip, and above the page where that is narrow. */
export function SecondarySidebar({
  title,
  icon,
  children,
  className,
  size = 'default',
  variant = 'controls',
  meta,
  footer,
  library,
  libraryLabel = title,
  collapsed: controlled,
  onCollapsedChange,
  tabsInHeader = false,
}: SecondarySidebarProps) {
  const { t } = useTranslation();
  const [own, setOwn] = useState(false);
  const [view, setView] = useState<'controls' | 'library'>('controls');
  const [libraryOpened, setLibraryOpened] = useState(false);
  const [row, setRow] = useState<HTMLElement | null>(null);
  const collapsed = controlled ?? own;
  const [measureRow, inset] = useTrafficLightInset(useTrafficLights() && !collapsed);
  const titleShown = useTitleInShell(row, title);
  const { host, width, separatorProps } = usePaneResize({
    storageKey: `ondrelle.secondary-sidebar.${size}`,
    side: 'left',
    enabled: !collapsed,
    ...SIZES[size],
  });

  const setCollapsed = (next: boolean) => {
    if (controlled === undefined) setOwn(next);
    onCollapsedChange?.(next);
  };
  const show = (next: 'controls' | 'library') => {
    setView(next);
    if (next === 'library') setLibraryOpened(true);
  };

  const hasLibrary = library !== undefined;
  const tabsAbove = hasLibrary && tabsInHeader && inset === 0;
  const libraryVisible = view === 'library' && !collapsed;

  return (
    <Tabs
      ref={host}
      value={view}
      onValueChange={show}
      render={<aside aria-label={title} />}
      data-variant={variant}
      className={cn(
        'relative shrink-0 gap-0 border-e border-sidebar-border bg-sidebar text-sidebar-foreground',
        '@max-[40rem]/workspace:max-h-2/5 @max-[40rem]/workspace:w-full! @max-[40rem]/workspace:border-e-0 @max-[40rem]/workspace:border-b',
      )}
      style={{ width: collapsed ? STRIP_WIDTH : width }}
    >
      {collapsed ? (
        <CollapsedStrip title={title} icon={icon} onExpand={() => setCollapsed(false)} />
      ) : (
        <div
          ref={(element) => {
            measureRow(element);
            setRow(element);
          }}
          className="title-bar ps-4 pe-2 [&>svg]:text-icon-muted"
          style={inset > 0 ? { paddingInlineStart: inset + 12 } : undefined}
        >
          {!tabsAbove && (
            <>
              {icon}
              <h2 className={cn('min-w-0 truncate font-medium', titleShown && 'sr-only')} title={title}>
                {title}
              </h2>
              {meta !== undefined && meta !== null && <Badge variant="secondary">{meta}</Badge>}
            </>
          )}
          <IconTool
            label={t('paneActions.collapse')}
            className="ms-auto"
            aria-expanded
            onClick={() => setCollapsed(true)}
          >
            <ChevronsLeft className="turns" />
          </IconTool>
        </div>
      )}
      {hasLibrary && !collapsed && (
        // One place in the document for both places on the screen, so that the focus stays where it is.
        <TabsList
          aria-label={title}
          activateOnFocus
          className={tabsAbove ? 'absolute start-2 end-11 top-2.5' : 'mx-2 mt-3'}
        >
          <TabsTrigger value="controls">{title}</TabsTrigger>
          <TabsTrigger value="library">{libraryLabel}</TabsTrigger>
        </TabsList>
      )}
      <TabsContent
        value="controls"
        keepMounted
        hidden={collapsed || view !== 'controls'}
        {...(!hasLibrary && { role: 'none', tabIndex: undefined })}
        className={cn('min-h-0 overflow-y-auto px-2 py-3 [scrollbar-gutter:stable]', VARIANTS[variant], className)}
      >
        {children}
      </TabsContent>
      {footer && !collapsed && view === 'controls' && (
        <div className="max-h-[70%] shrink-0 overflow-y-auto border-t border-sidebar-border p-2">{footer}</div>
      )}
      {libraryOpened && (
        <TabsContent value="library" keepMounted hidden={!libraryVisible} className="min-h-0 overflow-y-auto">
          {typeof library === 'function' ? library(libraryVisible) : library}
        </TabsContent>
      )}
      {!collapsed && <ResizeHandle label={title} className="@max-[40rem]/workspace:hidden" {...separatorProps} />}
    </Tabs>
  );
}

function CollapsedStrip({ title, icon, onExpand }: { title: string; icon: ReactNode; onExpand: () => void }) {
  const { t } = useTranslation();
  return (
    <button
      type="button"
      aria-label={title}
      aria-expanded={false}
      title={`${t('paneActions.expand')} · ${title}`}
      className="group flex flex-1 cursor-default flex-col items-center gap-3 text-muted-foreground transition-colors hover:bg-sidebar-row-hover hover:text-foreground focus-visible:-outline-offset-2"
      onClick={onExpand}
    >
      <span aria-hidden className="title-bar w-full justify-center">
        <span className="group-hover:hidden group-focus-visible:hidden">{icon}</span>
        <PanelLeftOpen className="turns hidden group-hover:block group-focus-visible:block" />
      </span>
      <span className="[writing-mode:vertical-rl]">{title}</span>
    </button>
  );
}
