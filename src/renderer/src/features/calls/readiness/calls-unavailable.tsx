/*
 * Shows a card that says calls are unavailable, lists two steps to take, and offers three ways on:
 * the telephony setup, another check, and the guide. It finds out nothing by itself: the parent
 * decides when it is rendered, and `onRetry` is run by a click, not on a timer.
 */
import { PhoneOff, RefreshCw } from 'lucide-react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Card, CardContent } from '#page/components/ui/card.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { TELEPHONY_SETUP } from './readiness-checks.ts';

/** Stands in the page's place while the connected backend knows no calls. */
export function CallsUnavailable({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation();
  // The setup button is rendered as a page link to the address that the readiness checks use too,
  // so both lead to the same place. The card has no pending state of its own, and stays until the
  // parent stops rendering it.
  return (
    <Card className="m-auto w-[calc(100%-2rem)] max-w-lg">
      <CardContent className="grid grid-cols-[minmax(0,1fr)] gap-3">
        <PhoneOff aria-hidden className="size-5 text-icon-muted" />
        <div className="grid gap-1">
          <h2 className="text-base font-semibold">{t('calls.unavailable_title')}</h2>
          <p className="text-muted-foreground">{t('calls.unavailable_body')}</p>
        </div>
        <ol className="grid list-decimal gap-1 ps-5">
          <li>{t('calls.unavailable_step_update')}</li>
          <li>{t('calls.unavailable_step_twilio')}</li>
        </ol>
        <div className="flex flex-wrap items-center gap-2 pt-1">
          <Button render={<PageLink to={TELEPHONY_SETUP} />}>{t('calls.setup_twilio')}</Button>
          <Button variant="outline" onClick={onRetry}>
            <RefreshCw aria-hidden />
            {t('calls.check_again')}
          </Button>
          <ExternalLink href={guideUrl('calls')} variant="link">
            {t('calls.read_guide')}
          </ExternalLink>
        </div>
      </CardContent>
    </Card>
  );
}
