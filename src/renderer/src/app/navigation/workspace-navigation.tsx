/*
 * Turns the workspaces into the rows of the navigation. Entries without a menu are dropped, the
 * rest become destinations, and those with a common group are drawn as one row at the place of the
 * first of them. The compact flag is handed on, so that the rows take the matching form.
 */
import { memo } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { workspaceHues } from '#page/lib/pages/workspace-hues.ts';
import { workspaceGroups, workspaces, type Workspace } from '../workspaces.ts';
import { NavigationGroup } from './navigation-group.tsx';
import { NavigationLink } from './navigation-link.tsx';

interface WorkspaceNavigationProps {
  compact?: boolean;
  entries?: readonly Workspace[];
}

/** The list of workspaces; those of one group share an entry. Its links know by themselves which page shows. */
export const WorkspaceNavigation = memo(function WorkspaceNavigation({
  compact = false,
  entries = workspaces,
}: WorkspaceNavigationProps) {
  const { t } = useTranslation();
  // The menu is spread last, so where it has a field of the same name as one before it, the menu's
  // wins.
  const destinations = entries.flatMap(({ path, icon, prepare, menu }) =>
    menu ? [{ path, icon, prepare, tint: workspaceHues[path], ...menu }] : [],
  );
  return (
    <nav
      aria-label={t('nav.workspaces')}
      className={cn(
        'flex flex-1 flex-col gap-0.5 overflow-y-auto overscroll-contain py-2 [scrollbar-width:none]',
        compact ? 'items-center' : 'px-2',
      )}
    >
      {destinations.map((entry) => {
        const related = entry.group ? destinations.filter(({ group }) => group === entry.group) : [entry];
        // With A and B in one group, A finds [A, B] and draws both, while B finds A in front and
        // draws nothing. The comparison by identity holds because filter keeps the same objects. A
        // group with a single member ends up as a plain link.
        if (related[0] !== entry) return null;
        return related.length > 1 ? (
          <NavigationGroup
            key={entry.path}
            compact={compact}
            group={workspaceGroups[entry.group!]}
            destinations={related}
          />
        ) : (
          <NavigationLink key={entry.path} form={compact ? 'slim' : 'wide'} destination={entry} />
        );
      })}
    </nav>
  );
});
