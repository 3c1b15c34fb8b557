import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendReachable, useBackendStatus } from '#page/lib/backend/status.ts';
import { isLiveCall } from '#page/lib/calls/call-phase.ts';
import { useCallList } from '#page/lib/calls/call-setup.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { useShownPath } from '#page/lib/pages/shown-path.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { QuitQuestion } from './quit-question.tsx';

/** In the window's corner while a call goes on, wherever the person is: somebody may be waiting for their answer. */
export function LiveCallPill() {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  const { data: calls } = useCallList(useBackendReachable() && hasPage('/calls'));
  const away = useShownPath() !== '/calls';
  const goesOn = calls?.some(isLiveCall) === true;
  // One on another computer outlasts this application.
  const { remote } = useBackendStatus();
  return (
    <>
      {goesOn && away && (
        <Button variant="outline" size="sm" render={<PageLink to="/calls" />}>
          <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-primary" />
          {t('calls.goes_on')}
        </Button>
      )}
      <QuitQuestion callGoesOn={goesOn && !remote} />
    </>
  );
}
