import { ChevronsLeft, PanelLeftOpen } from 'lucide-react';
import { useRef, useState, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useTitleInShell } from '#page/lib/layout/title-in-shell.ts';
import { useTrafficLightInset, useTrafficLights } from '#page/lib/layout/traffic-lights.ts';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';
import { Badge } from '../ui/badge.tsx';
import { IconTool } from './icon-tool.tsx';
import { PanelBody, type PanelVariant } from './panel-body.tsx';
import { PanelTabs, type PanelView } from './panel-tabs.tsx';
import { ResizeHandle } from './resize-handle.tsx';

/** Widths in pixels; `reserve` is what stays for the page. Panels of one size share the width chosen. */
const SIZES = {
  default: { minimum: 248, initial: 280, maximum: 515, reserve: 480 },
  wide: { minimum: 296, initial: 344, maximum: 616, reserve: 520 },
  spacious: { minimum: 352, initial: 416, maximum: 750, reserve: 560 },
};
const STRIP_WIDTH = 44;

interface SecondarySidebarProps {
  title: string;
  icon: ReactNode;
  children: ReactNode;
  className?: string;
  size?: keyof typeof SIZES;
  variant?: PanelVariant;
  /** A count after the title. */
  meta?: ReactNode;
  /** Tools before the one that folds the panel. */
  actions?: ReactNode;
  /** Stays below the controls while they scroll. */
  footer?: ReactNode;
  /** A second view behind a tab; as a function it is told whether it can be seen. */
  library?: ReactNode | ((visible: boolean) => ReactNode);
  libraryLabel?: string;
  /** Given, the owner holds which of the two shows; else the panel does. */
  view?: PanelView;
  onViewChange?: (view: PanelView) => void;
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
  actions,
  footer,
  library,
  libraryLabel = title,
  view,
  onViewChange,
  collapsed: controlled,
  onCollapsedChange,
  tabsInHeader = false,
}: SecondarySidebarProps) {
  const { t } = useTranslation();
  const [own, setOwn] = useState(false);
  const [row, setRow] = useState<HTMLElement | null>(null);
  const collapsed = controlled ?? own;
  const besideButtons = useTrafficLights() && !collapsed;
  const inset = useTrafficLightInset(besideButtons, row);
  const {
    host,
    size: width,
    separatorProps,
  } = usePaneResize({
    storageKey: `ondrelle.secondary-sidebar.${size}`,
    side: 'left',
    enabled: !collapsed,
    ...SIZES[size],
  });

  const setCollapsed = (next: boolean) => {
    if (controlled === undefined) setOwn(next);
    onCollapsedChange?.(next);
  };
  const tabsAbove = library !== undefined && tabsInHeader && inset === 0;
  const controls = (
    <PanelBody variant={variant} className={className} footer={!collapsed && footer}>
      {children}
    </PanelBody>
  );

  return (
    <aside
      ref={host}
      aria-label={title}
      data-slot="workspace-sidebar"
      data-variant={variant}
      className={cn(
        'relative flex shrink-0 flex-col border-e border-sidebar-border bg-sidebar text-sidebar-foreground [--bar-ground:var(--sidebar)] [--pressed:var(--sidebar-row-active)]',
        variant === 'controls' ? 'page-part' : 'low:@max-[40rem]/workspace:max-h-[50vh]',
        '@max-[40rem]/workspace:max-h-2/5 @max-[40rem]/workspace:w-full! @max-[40rem]/workspace:border-e-0 @max-[40rem]/workspace:border-b',
      )}
      style={{ width: collapsed ? STRIP_WIDTH : width }}
    >
      {collapsed ? (
        <CollapsedStrip title={title} icon={icon} onExpand={() => setCollapsed(false)} />
      ) : (
        <div
          ref={besideButtons ? setRow : undefined}
          className="title-bar ps-4 pe-2 @max-[40rem]/workspace:clear-corner [&>svg]:text-icon-muted"
          style={inset > 0 ? { paddingInlineStart: inset + 12 } : undefined}
        >
          {!tabsAbove && (
            <>
              {icon}
              <PanelTitle title={title} />
              {meta !== undefined && meta !== null && <Badge variant="secondary">{meta}</Badge>}
            </>
          )}
          <div className="ms-auto flex items-center">
            {actions}
            <IconTool label={t('paneActions.collapse')} aria-expanded onClick={() => setCollapsed(true)}>
              <ChevronsLeft className="turns" />
            </IconTool>
          </div>
        </div>
      )}
      <div hidden={collapsed} className={cn('flex flex-1 flex-col', variant === 'controls' ? 'page-part' : 'min-h-0')}>
        {library === undefined ? (
          controls
        ) : (
          <PanelTabs
            title={title}
            controls={controls}
            library={library}
            libraryLabel={libraryLabel}
            collapsed={collapsed}
            above={tabsAbove}
            view={view}
            onViewChange={onViewChange}
          />
        )}
      </div>
      {!collapsed && <ResizeHandle label={title} className="@max-[40rem]/workspace:hidden" {...separatorProps} />}
    </aside>
  );
}

/** Only read out where the page's own title bar says the same. */
function PanelTitle({ title }: { title: string }) {
  const heading = useRef<HTMLHeadingElement>(null);
  const shown = useTitleInShell(heading, title);
  return (
    <h2 ref={heading} className={cn('min-w-0 truncate font-medium', shown && 'sr-only')} title={title}>
      {title}
    </h2>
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
      className="group flex flex-1 cursor-default flex-col items-center gap-3 text-muted-foreground transition-colors hover:bg-sidebar-row-hover hover:text-foreground focus-visible:-outline-offset-2 @max-[40rem]/workspace:flex-row @max-[40rem]/workspace:gap-2 @max-[40rem]/workspace:px-4"
      onClick={onExpand}
    >
      <span
        aria-hidden
        className="title-bar w-full justify-center @max-[40rem]/workspace:w-auto @max-[40rem]/workspace:border-b-0"
      >
        <span className="group-hover:hidden group-focus-visible:hidden">{icon}</span>
        <PanelLeftOpen className="turns hidden group-hover:block group-focus-visible:block" />
      </span>
      <span className="[writing-mode:vertical-rl] @max-[40rem]/workspace:[writing-mode:horizontal-tb]">{title}</span>
    </button>
  );
}
