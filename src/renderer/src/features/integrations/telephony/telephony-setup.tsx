import { ArrowRight, Phone } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { TwilioState } from '#shared/wire/telephony.ts';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useCallReadiness, useCallSettings } from '#page/lib/calls/call-setup.ts';
import { useAddressedPart } from '#page/lib/pages/shown-path.ts';
import { IntegrationColumns } from '../detail/integration-columns.tsx';
import type { PanelProps } from '../detail/panels.ts';
import { AccountStep } from './account-step.tsx';
import { GreetingTest } from './greeting-test.tsx';
import { HowItWorks } from './how-it-works.tsx';
import { NumberStep } from './number-step.tsx';
import { RecentCalls } from './recent-calls.tsx';
import { SetupChecklist } from './setup-checklist.tsx';
import { checklist, nextStep, overallStatus, setupSteps, stepStatuses, type OverallStatus } from './setup-status.ts';
import { focusStep } from './step-card.tsx';
import { LIVE_POLL_MS, saveTelephony, useTelephony } from './telephony-api.ts';
import { TunnelStep } from './tunnel-step.tsx';
import { tunnelTarget } from './tunnel.ts';
import { useBehaviour } from './use-behaviour.ts';
import { useSetupActions } from './use-setup-actions.ts';
import { VoiceStep } from './voice-step.tsx';
import { WorkButton } from './work-button.tsx';

/** Leads through all that phone calls need, and turns them on. */
export function TelephonySetup(panel: PanelProps) {
  const { t } = useTranslation();
  const { data: state, error, isFetching, refetch } = useTelephony();
  if (state) return <LoadedSetup {...panel} state={state} onCheck={() => refetch({ throwOnError: true })} />;
  return (
    <>
      {panel.hero({})}
      {error ? (
        <Callout
          tone="error"
          title={describeError(error)}
          actions={
            <WorkButton size="sm" working={isFetching} onClick={() => void refetch()}>
              {t('common.retry')}
            </WorkButton>
          }
        />
      ) : (
        <div role="status" aria-busy aria-label={t('common.loading')} className="grid gap-4">
          {setupSteps.map((step) => (
            <Skeleton key={step} className="h-40 rounded-lg" />
          ))}
        </div>
      )}
    </>
  );
}

const TONES: Readonly<Record<OverallStatus, 'outline' | 'secondary' | 'success' | 'warning'>> = {
  setup: 'outline',
  ready: 'secondary',
  live: 'success',
  attention: 'warning',
};

function LoadedSetup({
  hero,
  rail,
  state,
  onCheck,
}: PanelProps & { state: TwilioState; onCheck: () => Promise<unknown> }) {
  const { t } = useTranslation();
  const { data: settings } = useCallSettings();
  const { data: readiness } = useCallReadiness(state.enabled && LIVE_POLL_MS);
  const actions = useSetupActions();
  const draft = useBehaviour(state, settings);
  const { busy, faults, run } = actions;
  const statuses = stepStatuses(state, settings);
  const overall = overallStatus(state);
  const addressed = useAddressedPart();
  useEffect(() => {
    const step = setupSteps.find((one) => one === addressed.hash);
    if (step) focusStep(step);
  }, [addressed]);
  const [asking, setAsking] = useState(false);

  async function turn(enabled: boolean) {
    const refusedAt = await run('enable', () => saveTelephony({ enabled }));
    const step = setupSteps.find((one) => one === refusedAt);
    if (step) focusStep(step);
  }

  const action =
    overall === 'setup' ? (
      <Button onClick={() => focusStep(nextStep(statuses))}>
        {t('twilioIntegration.continueSetup')}
        <ArrowRight aria-hidden className="turns" />
      </Button>
    ) : (
      <WorkButton
        variant={state.enabled ? 'outline' : 'default'}
        working={busy === 'enable'}
        disabled={busy !== null}
        onClick={() => (state.enabled && state.calls.active > 0 ? setAsking(true) : void turn(!state.enabled))}
      >
        {!state.enabled && busy !== 'enable' && <Phone aria-hidden />}
        {t(state.enabled ? 'twilioIntegration.turnOff' : 'twilioIntegration.turnOn')}
      </WorkButton>
    );
  return (
    <>
      {hero({
        status: (
          <Badge role="status" variant={TONES[overall]}>
            <span aria-hidden className="size-1.5 rounded-full bg-current" />
            {t(`twilioIntegration.status_${overall}`)}
          </Badge>
        ),
        action,
      })}
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title={t('twilioIntegration.turnOffTitle')}
        description={t('twilioIntegration.turnOffBody')}
        confirmLabel={t('twilioIntegration.turnOff')}
        onConfirm={() => turn(false)}
      />
      {faults.page && <Callout tone="error" title={faults.page} className="-mt-4 mb-6" />}
      <IntegrationColumns
        main={
          <div className="@container grid grid-cols-[minmax(0,1fr)] gap-4">
            <AccountStep state={state} status={statuses.account} actions={actions} />
            <TunnelStep state={state} status={statuses.tunnel} actions={actions} onCheck={onCheck} />
            <NumberStep webhook={state.webhook_url} settings={settings} status={statuses.number} actions={actions} />
            <VoiceStep state={state} settings={settings} draft={draft} status={statuses.voice} actions={actions} />
            <HowItWorks target={tunnelTarget(state.listener)} />
          </div>
        }
        railTop={
          <>
            <SetupChecklist items={checklist(readiness, statuses)} />
            <GreetingTest
              greeting={{
                text: draft.values.greeting,
                voice_id: draft.values.voice_id,
                engine: draft.values.engine,
              }}
              actions={actions}
            />
            <RecentCalls calls={state.calls} />
          </>
        }
        railBottom={rail}
      />
    </>
  );
}
