import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import type { TwilioState } from '#shared/wire/telephony.ts';
import { CodeBlock } from '#page/components/code-block.tsx';
import { ExternalLink } from '#page/components/external-link.tsx';
import { CodeInput } from '#page/components/ui/code-input.tsx';
import { Field, FieldHint, FieldLabel } from '#page/components/ui/field.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { platformFamily } from '#page/lib/bridge.ts';
import { cn } from '#page/lib/cn.ts';
import { toast } from '#page/lib/toast.ts';
import { shownAddress } from '../shown-address.ts';
import type { StepStatus } from './setup-status.ts';
import { StepCard } from './step-card.tsx';
import { saveTelephony } from './telephony-api.ts';
import { toolFacts, tunnelTarget, tunnelTools, type TunnelTool } from './tunnel.ts';
import type { SetupActions } from './use-setup-actions.ts';
import { WorkButton } from './work-button.tsx';

interface TunnelStepProps {
  state: TwilioState;
  status: StepStatus;
  actions: SetupActions;
  /** Reads the state again, and fails when it can't. */
  onCheck: () => Promise<unknown>;
}

/** How the provider reaches this computer. The person starts the tunnel; the page only tells how. */
export function TunnelStep({ state, status, actions: { busy, faults, run }, onCheck }: TunnelStepProps) {
  const { t } = useTranslation();
  const [tool, setTool] = useState<TunnelTool>('cloudflared');
  const [typed, setTyped] = useState<string | null>(null);
  const [checked, setChecked] = useState(false);
  const { install, example, run: command } = toolFacts[tool];
  const installCommand = install[platformFamily()];
  const { enabled, listener } = state;
  const target = tunnelTarget(listener);

  function gatewayMessage() {
    if (listener.running) return t('twilioIntegration.listening', { target });
    if (enabled) return t('twilioIntegration.listenerFailed');
    return t(checked ? 'twilioIntegration.listenerOffHint' : 'twilioIntegration.checkPrompt');
  }

  async function save() {
    const change = { public_base_url: typed ?? state.public_base_url };
    if (await run('tunnel', () => saveTelephony(change), 'tunnel')) return;
    setTyped(null);
    toast.success(t('common.saved'));
  }

  async function check() {
    if (!(await run('check', onCheck, 'tunnel'))) setChecked(true);
  }

  return (
    <StepCard
      step="tunnel"
      title={t('twilioIntegration.stepTunnel')}
      description={t('twilioIntegration.stepTunnelHint')}
      status={status}
      locked={busy !== null}
      fault={faults.tunnel}
      onSave={save}
      footer={
        <WorkButton working={busy === 'tunnel'} type="submit">
          {t('common.save')}
        </WorkButton>
      }
    >
      <ToggleGroup
        variant="segmented"
        aria-label={t('twilioIntegration.tunnelTool')}
        value={[tool]}
        onValueChange={([next]) => {
          const chosen = tunnelTools.find((one) => one === next);
          if (chosen) setTool(chosen);
        }}
      >
        {tunnelTools.map((one) => (
          <ToggleGroupItem key={one} value={one}>
            {one}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
      <ol className="grid grid-cols-[minmax(0,1fr)] gap-4">
        <li>
          {installCommand ? (
            <CodeBlock title={t('twilioIntegration.installTool', { tool })} code={installCommand} />
          ) : (
            <div className="grid justify-items-start gap-1.5">
              <p className="font-medium">{t('twilioIntegration.installFrom', { tool })}</p>
              <ExternalLink
                href={outsideAddresses.tunnelDownloads[tool]}
                className="h-auto min-h-7 shrink whitespace-normal wrap-anywhere"
              >
                <bdi dir="ltr">{shownAddress(outsideAddresses.tunnelDownloads[tool])}</bdi>
              </ExternalLink>
            </div>
          )}
        </li>
        <li>
          <CodeBlock
            title={t('twilioIntegration.runTunnel')}
            description={t('twilioIntegration.tunnelHint')}
            code={command(target)}
          />
        </li>
        <li>
          <Field>
            <FieldLabel>{t('twilioIntegration.publicUrl')}</FieldLabel>
            <CodeInput
              inputMode="url"
              placeholder={example}
              value={typed ?? state.public_base_url}
              onValueChange={setTyped}
            />
            <FieldHint>{t('twilioIntegration.publicUrlHint', { tool })}</FieldHint>
          </Field>
        </li>
      </ol>
      <div className="flex items-start gap-2.5">
        <span
          aria-hidden
          className={cn('mt-1.5 size-2 shrink-0 rounded-full', listener.running ? 'bg-success' : 'bg-input')}
        />
        <output className="min-w-0 flex-1 wrap-anywhere">{gatewayMessage()}</output>
        <WorkButton size="sm" working={busy === 'check'} onClick={() => void check()}>
          {busy !== 'check' && <RefreshCw aria-hidden />}
          {t('twilioIntegration.check')}
        </WorkButton>
      </div>
      <p className="text-xs text-muted-foreground">{t('twilioIntegration.exposureWarning')}</p>
    </StepCard>
  );
}
