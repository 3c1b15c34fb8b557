import { Link } from '@tanstack/react-router';
import { listRow } from '#page/components/ui/list-row.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { Workspace } from '../workspaces.ts';

export function NavigationLink({ destination, compact = false }: { destination: Workspace; compact?: boolean }) {
  const { t } = useTranslation();
  const { path, label, icon: Icon, prepare } = destination;
  const link = (
    <Link
      to={path}
      onClick={prepare}
      aria-label={compact ? t(label) : undefined}
      className={cn(listRow, compact ? 'size-8 justify-center px-0 before:hidden' : 'min-h-8', '[&>svg]:size-4.5')}
    >
      <Icon />
      {!compact && <span className="truncate">{t(label)}</span>}
    </Link>
  );
  if (!compact) return link;
  return (
    <Tooltip>
      <TooltipTrigger render={link} />
      <TooltipContent side="inline-end">{t(label)}</TooltipContent>
    </Tooltip>
  );
}
