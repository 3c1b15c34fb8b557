import type { MouseEvent } from 'react';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';

/** Leads to the studio's website, which shows over the window: whoever comes back is where they were. */
export function StudioTitle() {
  const { t } = useTranslation();
  const { website } = outsideAddresses;
  const title = t('homeUi.title');
  const heading = 'text-xl font-semibold';
  if (!website) return <h2 className={heading}>{title}</h2>;

  const open = (event: MouseEvent<HTMLAnchorElement>) => {
    const browser = getBridge()?.browser;
    if (!browser) return;
    event.preventDefault();
    // The website stands below what has the focus, and gives it back.
    event.currentTarget.focus();
    runRendererTask('Preview official website', () => browser.open(website));
  };
  return (
    <h2 className={heading}>
      <Tooltip>
        <TooltipTrigger
          render={
            <a href={website} target="_blank" rel="noreferrer" className="rounded-sm hover:underline" onClick={open} />
          }
        >
          {title}
        </TooltipTrigger>
        <TooltipContent>{t('siteBrowser.preview')}</TooltipContent>
      </Tooltip>
    </h2>
  );
}
