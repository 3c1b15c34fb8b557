/*
 * Lists the workflows in a sidebar that folds away, with a button for a new one above and one for
 * templates below. The documents and the active id come from the caller, and clicks go back as
 * callbacks; the only state here is whether the sidebar is folded. That follows the window's width
 * until the user decides otherwise.
 */
import { LayoutTemplate, Plus, Workflow } from 'lucide-react';
import { useState } from 'react';
import { listRow } from '#page/components/ui/list-row.ts';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useMediaQuery } from '#page/lib/hooks/use-media-query.ts';
import type { WorkflowDocument } from '../document/workflow.ts';

interface WorkflowListProps {
  workflows: readonly WorkflowDocument[];
  activeId: string;
  /**
   * Locks opening, creating and the templates together; folding the sidebar still works.
   */
  disabled: boolean;
  onOpen: (id: string) => void;
  onNew: () => void;
  onTemplates: () => void;
}

export function WorkflowList({ workflows, activeId, disabled, onOpen, onNew, onTemplates }: WorkflowListProps) {
  const { t } = useTranslation();
  // In a small window the canvas needs the room. What was chosen by hand holds until the window's size changes that.
  const small = useMediaQuery('(width < 1200px)');
  // The choice is stored with the window size it was made in, which lets the next line tell if it
  // still applies without an effect to reset it.
  const [chosen, setChosen] = useState({ small, collapsed: small });
  // At 1100px `small` is true and the list starts folded. Unfolding it stores `{ small: true,
  // collapsed: false }`. At 1300px the sizes differ, so the default for a wide window counts,
  // which is unfolded. Back at 1100px the stored choice matches again and the list stays unfolded.
  const collapsed = chosen.small === small ? chosen.collapsed : small;
  return (
    <SecondarySidebar
      title={t('workflows.library')}
      icon={<Workflow />}
      variant="navigation"
      collapsed={collapsed}
      onCollapsedChange={(next) => setChosen({ small, collapsed: next })}
      actions={
        <IconTool label={t('workflows.new')} disabled={disabled} onClick={onNew}>
          <Plus />
        </IconTool>
      }
      footer={
        <button type="button" className={cn(listRow, 'disabled:opacity-50')} disabled={disabled} onClick={onTemplates}>
          <LayoutTemplate />
          {t('workflows.from_template')}
        </button>
      }
    >
      {workflows.map(({ id, name }) => (
        <button
          key={id}
          type="button"
          aria-current={id === activeId ? 'true' : undefined}
          className={cn(listRow, 'disabled:opacity-50')}
          disabled={disabled}
          onClick={() => onOpen(id)}
        >
          <Workflow />
          <span dir="auto" title={name} className="text-page-start min-w-0 flex-1 truncate">
            {name}
          </span>
        </button>
      ))}
    </SecondarySidebar>
  );
}
