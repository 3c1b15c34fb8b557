import { ChevronsRight, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { usePaneResize } from '#page/lib/layout/use-pane-resize.ts';
import { IconTool } from './icon-tool.tsx';
import { ResizeHandle } from './resize-handle.tsx';

const LAYOUTS = {
  editor: { storageKey: 'ondrelle.editor-width', minimum: 380, initial: 540, maximum: 760, reserve: 520 },
  inspector: { storageKey: 'ondrelle.inspector-width', minimum: 304, initial: 400, maximum: 560, reserve: 320 },
} as const;

interface WorkspacePaneProps {
  title: string;
  icon?: ReactNode;
  children: ReactNode;
  onClose: () => void;
  /** It folds away rather than closes: what it shows stays. */
  collapsible?: boolean;
  layout?: keyof typeof LAYOUTS;
  className?: string;
}

/** A page's pane at its other side, for one thing to look at or to edit. */
export function WorkspacePane({
  title,
  icon,
  children,
  onClose,
  collapsible = false,
  layout = 'inspector',
  className,
}: WorkspacePaneProps) {
  const { t } = useTranslation();
  const { host, width, separatorProps } = usePaneResize({ side: 'right', ...LAYOUTS[layout] });
  return (
    <aside
      ref={host}
      aria-label={title}
      data-slot="workspace-pane"
      data-layout={layout}
      className="relative flex h-full max-w-[calc(100%-3rem)] shrink-0 flex-col border-s"
      style={{ width }}
    >
      <ResizeHandle label={title} edge="start" {...separatorProps} />
      <div className="title-bar ps-4 clear-corner [&>svg]:text-icon-muted">
        {icon}
        <h2 className="min-w-0 flex-1 truncate font-medium" title={title}>
          {title}
        </h2>
        <IconTool label={collapsible ? t('paneActions.collapse') : t('common.close')} onClick={onClose}>
          {collapsible ? <ChevronsRight className="turns" /> : <X />}
        </IconTool>
      </div>
      <div className={cn('@container/pane min-h-0 flex-1 overflow-y-auto p-4', className)}>{children}</div>
    </aside>
  );
}
