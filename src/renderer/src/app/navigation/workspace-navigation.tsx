import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { workspaces } from '../workspaces.ts';
import { NavigationLink } from './navigation-link.tsx';

export function WorkspaceNavigation({ compact = false }: { compact?: boolean }) {
  const { t } = useTranslation();
  return (
    <nav
      aria-label={t('nav.workspaces')}
      className={cn(
        'flex flex-1 flex-col gap-0.5 overflow-y-auto overscroll-contain py-2 [scrollbar-width:none]',
        compact ? 'items-center' : 'px-2',
      )}
    >
      {workspaces.map((workspace) => (
        <NavigationLink key={workspace.path} destination={workspace} compact={compact} />
      ))}
    </nav>
  );
}
