/*
 * Switches sharing on the local network on and off. `LocalNetwork` goes through three stages: an
 * offer, a question in place, and the running share with its cards and self-check. Which one shows
 * follows from the cached sharing state and the local `confirming` flag, with the cached state
 * having the last word. For a remote backend a plain row takes the place of all this, and no
 * sharing state is asked for.
 */
import { Check, Wifi } from 'lucide-react';
import { useState } from 'react';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import { SelfCheck } from './self-check.tsx';
import { ShareCards } from './share-cards.tsx';
import { startSharing, stopSharing, useShareState } from './share-state.ts';

/** Lets other devices of the network into the studio, and out again. Another computer is its owner's to open. */
export function SharingSettings() {
  const { t } = useTranslation();
  const { remote } = useBackendStatus();
  return (
    <SettingsSection title={t('sharing.title')} icon={<Wifi />}>
      {remote ? (
        <SettingsRow id="sharing-lan" title={t('sharing.local_network')} description={t('sharing.other_computer')} />
      ) : (
        <LocalNetwork />
      )}
    </SettingsSection>
  );
}

/**
 * A component of its own, so that its query is only mounted when the backend is on this computer.
 */
function LocalNetwork() {
  const { t } = useTranslation();
  const { data: state, isPending, isError } = useShareState();
  // True from the click on the offer until the question is cancelled or sharing has started. A
  // failed start leaves it true, so the question stays open to be confirmed again beside the
  // error.
  const [confirming, setConfirming] = useState(false);
  // Start and stop share this one runner, so `busy` and `failure` stand for whichever of them ran
  // last.
  const { run, busy, failure } = useOneRequest();
  // The text changes whenever one set of controls gives way to another. A start goes from `false
  // false` over `false true` to `true false`; the button that was pressed is gone after each step,
  // and the focus would be lost with it.
  const controls = useFocusOnSuccessor(`${state?.enabled} ${confirming}`);

  const enable = () =>
    run(async () => {
      const settle = await startSharing();
      return () => {
        // The cache has to turn to enabled before the question closes, or the offer could come
        // back in between. The flag must be cleared as well: left true, it would open the question
        // again as soon as sharing is stopped.
        settle();
        setConfirming(false);
      };
    });

  // Cards and self-check mount only with an enabled state, so the check isn't asked for before
  // there is a share. A failed state query brings no text of its own and falls back to the general
  // error.
  return (
    <>
      <div {...controls}>
        <SettingsRow
          id="sharing-lan"
          title={t('sharing.local_network')}
          description={t('sharing.local_help')}
          below={
            !state?.enabled &&
            confirming && (
              <QuestionInPlace
                question={t('network.share_confirm_hint')}
                confirmLabel={t(busy ? 'network.enabling' : 'network.enable')}
                destructive={false}
                busy={busy}
                onConfirm={enable}
                onCancel={() => setConfirming(false)}
              />
            )
          }
        >
          {state?.enabled && (
            <>
              <Badge variant="outline" className="[&>svg]:text-success">
                <Check aria-hidden />
                {t('network.network')}
              </Badge>
              <Button variant="outline" disabled={busy} aria-busy={busy} onClick={() => run(stopSharing)}>
                {t(busy ? 'network.switching' : 'network.stop_sharing')}
              </Button>
            </>
          )}
          {!state?.enabled && !confirming && (
            <Button variant="outline" disabled={isPending} onClick={() => setConfirming(true)}>
              <Wifi aria-hidden />
              {t('network.share_on_network')}
            </Button>
          )}
        </SettingsRow>
      </div>
      {state?.enabled && <ShareCards state={state} />}
      {state?.enabled && <SelfCheck />}
      {(failure !== null || isError) && <Callout asRow tone="error" title={failure || t('common.error')} />}
    </>
  );
}
