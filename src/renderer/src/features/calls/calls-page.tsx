/*
 * Frames the desk for phone calls with a header, notices about readiness and failures, and the
 * dialog for incoming calls. One result of useCalls feeds all of them, and the desk gets it whole.
 * When calls are unavailable, a notice with a way to retry takes the place of the desk. The dialog
 * stands outside that choice, so its open state doesn't depend on which of the two is shown.
 */
import { PhoneIncoming, Workflow } from 'lucide-react';
import { useState } from 'react';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { isGuest } from '#page/lib/guest.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { useAddressedPart } from '#page/lib/pages/shown-path.ts';
import { CallsDesk } from './calls-desk.tsx';
import { InboundSettings } from './inbound/inbound-settings.tsx';
import { CallsUnavailable } from './readiness/calls-unavailable.tsx';
import { ReadinessBanner } from './readiness/readiness-banner.tsx';
import { useCalls } from './use-calls.ts';

/** The part of the address that opens the settings for incoming calls. */
const INCOMING = 'incoming';

/** Phone calls that an agent makes and answers, in a voice that the person has chosen. */
export function CallsPage() {
  const { t } = useTranslation();
  const calls = useCalls();
  // The same recheck serves all three notices, so trying again does the same thing wherever it is
  // pressed.
  const { readiness, settings, failure, unavailable, recheck } = calls;
  // The address matters only for the first render, since useState ignores its argument later. So a
  // dialog that was closed stays closed even if the address still names it. The hook inside still
  // has to run on each render.
  const [inboundOpen, setInboundOpen] = useState(useAddressedPart().hash === INCOMING);
  // The page-flow class applies only while nothing inside carries the live-controls slot, so
  // renaming that slot would change how the page is laid out during a call. Settings saved in the
  // dialog go to keepAnswer under the key of the call settings.
  return (
    <>
      <WorkspaceHeader>
        <h1 className="me-auto">{t('calls.title')}</h1>
        <Button variant="outline" size="sm" render={<PageLink to="/workflows" />}>
          <Workflow aria-hidden />
          <span className="@max-[30rem]/workspace:sr-only">{t('workflows.canvas')}</span>
        </Button>
        {!isGuest() && (
          <Button
            variant="ghost"
            size="sm"
            className="text-muted-foreground hover:text-foreground"
            disabled={unavailable}
            onClick={() => setInboundOpen(true)}
          >
            <PhoneIncoming aria-hidden />
            <span className="@max-[44rem]/workspace:sr-only">{t('calls.inbound_title')}</span>
          </Button>
        )}
      </WorkspaceHeader>
      {unavailable ? (
        <CallsUnavailable onRetry={recheck} />
      ) : (
        // What is being said stays in sight above the way to hang up, however much else there is.
        <div className="flex not-has-[[data-slot=live-controls]]:page-flow page-part flex-1 flex-col">
          {readiness.data && (
            <ReadinessBanner items={readiness.data} onRecheck={recheck} checking={readiness.isFetching} />
          )}
          {failure && (
            <Callout tone="error" asRow title={failure} actions={<RetryButton size="sm" onClick={recheck} />} />
          )}
          <CallsDesk calls={calls} />
        </div>
      )}
      <InboundSettings
        open={inboundOpen}
        onOpenChange={setInboundOpen}
        settings={settings.data ?? undefined}
        onSaved={(saved) => void keepAnswer(queryKeys.callSettings, saved)}
      />
    </>
  );
}
