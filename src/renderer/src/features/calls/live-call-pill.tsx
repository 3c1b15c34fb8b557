import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useCallGoesOn } from '#page/lib/calls/call-setup.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { useShownPath } from '#page/lib/pages/shown-path.ts';

/** In the window's corner while a call goes on, wherever the person is: somebody may be waiting for their answer. */
export function LiveCallPill() {
  const { t } = useTranslation();
  const goesOn = useCallGoesOn();
  const away = useShownPath() !== '/calls';
  if (!goesOn || !away) return null;
  return (
    <Button variant="outline" size="sm" render={<PageLink to="/calls" />}>
      <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-primary" />
      {t('calls.goes_on')}
    </Button>
  );
}
