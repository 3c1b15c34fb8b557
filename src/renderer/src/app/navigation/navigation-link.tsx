import { PageLink } from '#page/lib/pages/page-link.tsx';
import type { VariantProps } from 'tailwind-variants';
import { tv } from '#page/lib/cn.ts';
import { listRow } from '#page/components/ui/list-row.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { PageAddress } from '#page/lib/pages/addresses.ts';
import type { NavigationEntry } from '../workspaces.ts';
import { NavigationIcon } from './navigation-icon.tsx';

/**
 * `slim` is an icon alone; `flyout` a row of the panel beside it; `shared` stands in a row with others, and names itself
 * where there is room.
 */
export const navigationRow = tv({
  base: [listRow, 'nav-entry shrink-0 transition-none'],
  variants: {
    form: {
      wide: 'min-h-8',
      slim: 'size-8 min-h-0 justify-center px-0 before:hidden [&>.nav-icon]:size-4.5',
      flyout: 'min-h-10',
      shared: 'w-auto min-h-8 min-w-0 [&>span:last-child]:hidden @min-[11rem]:[&>span:last-child]:inline',
    },
  },
});

export interface Destination extends NavigationEntry {
  path: PageAddress;
  prepare?: (() => void) | undefined;
}

interface NavigationLinkProps {
  destination: Destination;
  form: NonNullable<VariantProps<typeof navigationRow>['form']>;
  /** Called when it is chosen, also for the page that already shows. */
  onChoose?: () => void;
}

export function NavigationLink({ destination, form, onChoose }: NavigationLinkProps) {
  const { t } = useTranslation();
  const { path, label, prepare } = destination;
  const slim = form === 'slim';
  const link = (
    <PageLink
      to={path}
      aria-label={slim || form === 'shared' ? t(label) : undefined}
      className={navigationRow({ form })}
      onClick={() => {
        prepare?.();
        onChoose?.();
      }}
    >
      <NavigationIcon {...destination} />
      {!slim && <span className="truncate">{t(label)}</span>}
    </PageLink>
  );
  if (!slim) return link;
  return (
    <Tooltip>
      <TooltipTrigger render={link} />
      <TooltipContent side="inline-end">{t(label)}</TooltipContent>
    </Tooltip>
  );
}
