import { ChevronsLeft } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';
import { IconTool } from './icon-tool.tsx';
import { ResizeHandle } from './resize-handle.tsx';

/** Widths in pixels; `reserve` is what stays for the page. Panels of one size share the width chosen. */
const SIZES = {
  default: { minimum: 248, initial: 280, maximum: 515, reserve: 480 },
  wide: { minimum: 296, initial: 344, maximum: 616, reserve: 520 },
  spacious: { minimum: 352, initial: 416, maximum: 750, reserve: 560 },
};

interface SecondarySidebarProps {
  title: string;
  icon: ReactNode;
  children: ReactNode;
  className?: string;
  size?: keyof typeof SIZES;
  variant?: 'controls' | 'navigation' | 'library';
  /** Given, the owner holds the state; else the panel does. */
  collapsed?: boolean;
  onCollapsedChange?: (collapsed: boolean) => void;
}

/** A page's own panel at its start, which can be resized and folded to a strip. */
export function SecondarySidebar({
  title,
  icon,
  children,
  className,
  size = 'default',
  variant = 'controls',
  collapsed: controlled,
  onCollapsedChange,
}: SecondarySidebarProps) {
  const { t } = useTranslation();
  const [own, setOwn] = useState(false);
  const collapsed = controlled ?? own;
  const setCollapsed = (next: boolean) => {
    if (controlled === undefined) setOwn(next);
    onCollapsedChange?.(next);
  };
  const { host, width, separatorProps } = usePaneResize({
    storageKey: `ondrelle.secondary-sidebar.${size}`,
    side: 'left',
    enabled: !collapsed,
    ...SIZES[size],
  });

  return (
    <aside
      ref={host}
      aria-label={title}
      data-variant={variant}
      className="relative flex shrink-0 flex-col border-e border-sidebar-border bg-sidebar text-sidebar-foreground"
      style={{ width: collapsed ? 44 : width }}
    >
      {collapsed ? (
        <CollapsedStrip title={title} icon={icon} onExpand={() => setCollapsed(false)} />
      ) : (
        <div className="title-bar ps-4 pe-2 [&>svg]:text-icon-muted">
          {icon}
          <h2 className="min-w-0 flex-1 truncate font-medium" title={title}>
            {title}
          </h2>
          <IconTool label={t('paneActions.collapse')} aria-expanded onClick={() => setCollapsed(true)}>
            <ChevronsLeft className="turns" />
          </IconTool>
        </div>
      )}
      <div
        hidden={collapsed}
        className={cn('min-h-0 flex-1 overflow-y-auto px-2 py-3 [scrollbar-gutter:stable]', className)}
      >
        {children}
      </div>
      {!collapsed && <ResizeHandle label={title} {...separatorProps} />}
    </aside>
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
      className="flex flex-1 cursor-default flex-col items-center gap-3 pt-[18px] text-muted-foreground transition-colors hover:bg-sidebar-row-hover hover:text-foreground focus-visible:-outline-offset-2"
      onClick={onExpand}
    >
      {icon}
      <span className="[writing-mode:vertical-rl]">{title}</span>
    </button>
  );
}
