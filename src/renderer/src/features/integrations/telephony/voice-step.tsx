/*
 * Draws the form for the voice, the greeting, how incoming calls are answered and the disclosure,
 * and saves it. The fields show `draft.values`, and each edit goes back through `change`, so
 * nothing is sent before the form is submitted. Saving goes through the shared `run`, which locks
 * the page, tells of a refusal at this step and decides whether the draft is dropped. Two requests
 * may be needed, and their order depends on what is being saved.
 */
import type { CallSettings } from '#shared/wire/calls.ts';
import type { TwilioState } from '#shared/wire/telephony.ts';
import { Callout } from '#page/components/ui/callout.tsx';
import { Field, FieldHint, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { toast } from '#page/lib/toast.ts';
import { Disclosure } from './disclosure.tsx';
import { lacksGreeting, type StepStatus } from './setup-status.ts';
import { Speaker } from './speaker.tsx';
import { StepCard } from './step-card.tsx';
import { saveCalls, saveTelephony } from './telephony-api.ts';
import type { BehaviourDraft } from './use-behaviour.ts';
import type { SetupActions } from './use-setup-actions.ts';
import { WorkButton } from './work-button.tsx';

interface VoiceStepProps {
  state: TwilioState;
  /** None from a backend that only greets. */
  settings: CallSettings | undefined;
  draft: BehaviourDraft;
  status: StepStatus;
  actions: SetupActions;
}

/** In which voice people are spoken to, and what happens when they call. */
export function VoiceStep({ state, settings, draft, status, actions: { busy, faults, run } }: VoiceStepProps) {
  const { t } = useTranslation();
  const { values, change, reset } = draft;
  const { voice_id, engine, greeting, inbound_mode, disclosure_template } = values;
  // The presence of each field in `settings` tells whether the backend knows it. `values` can't be
  // asked, since the draft fills both with defaults when nothing came.
  const answersItself = settings?.inbound_mode !== undefined;
  const disclosesItself = settings?.disclosure_template !== undefined;
  const longest = state.limits.max_greeting_chars;

  async function save() {
    // These are functions and not promises, so that nothing is sent before their order is settled.
    const parts = [
      () => saveTelephony({ voice_id, engine, greeting }),
      async () => {
        // Sends just the fields that the backend has told of; spreading `false` adds nothing. With
        // neither of them there is no request, and this part succeeds at once.
        if (answersItself || disclosesItself)
          await saveCalls({ ...(answersItself && { inbound_mode }), ...(disclosesItself && { disclosure_template }) });
      },
    ];
    // The greeting can only go once the agent answers in its place.
    if (inbound_mode === 'agent' && !greeting.trim()) parts.reverse();
    // One after the other: if the first part is refused, the second is never sent. If the second
    // is refused, the first stays saved.
    const saving = async () => {
      for (const part of parts) await part();
    };
    // `run` resolves to null on success alone. The place of a failure and 'busy' are both truthy,
    // so either one leaves here with the typed values kept for another try. Resetting sooner would
    // lose them.
    if (await run('voice', saving, 'voice')) return;
    reset();
    toast.success(t('common.saved'));
  }

  return (
    <StepCard
      step="voice"
      title={t('twilioIntegration.stepVoice')}
      description={t('twilioIntegration.stepVoiceHint')}
      status={status}
      locked={busy !== null}
      fault={faults.voice}
      onSave={save}
      footer={
        <WorkButton working={busy === 'voice'} type="submit">
          {t('common.save')}
        </WorkButton>
      }
    >
      <Speaker voiceId={voice_id} engine={engine} onChange={change} />
      <div className="grid justify-items-start gap-1.5">
        <span id="twilio-inbound-mode" className="font-medium">
          {t('twilioIntegration.inboundMode')}
        </span>
        <ToggleGroup
          variant="segmented"
          aria-labelledby="twilio-inbound-mode"
          aria-describedby={answersItself ? undefined : 'twilio-inbound-soon'}
          value={[answersItself ? inbound_mode : 'greeting']}
          onValueChange={([mode]) => {
            // An empty list leaves `mode` undefined and changes nothing, so one of the two modes
            // stays chosen.
            if (answersItself && (mode === 'greeting' || mode === 'agent')) change({ inbound_mode: mode });
          }}
        >
          <ToggleGroupItem value="greeting">{t('twilioIntegration.modeGreeting')}</ToggleGroupItem>
          <ToggleGroupItem value="agent" disabled={!answersItself}>
            {t('twilioIntegration.modeAgent')}
          </ToggleGroupItem>
        </ToggleGroup>
        {!answersItself && (
          <p id="twilio-inbound-soon" className="text-xs text-muted-foreground">
            {t('twilioIntegration.modeAgentSoon')}
          </p>
        )}
        {answersItself && inbound_mode === 'agent' && (
          <PageLink to="/calls" hash="incoming" className="rounded-sm text-xs underline underline-offset-3">
            {t('twilioIntegration.agentTask')}
          </PageLink>
        )}
      </div>
      <Field>
        <FieldLabel>{t('twilioIntegration.greeting')}</FieldLabel>
        <FieldTextarea
          rows={3}
          className="min-h-20 text-base"
          maxLength={longest}
          placeholder={t('twilioIntegration.greetingPlaceholder')}
          value={greeting}
          onValueChange={(text) => change({ greeting: text })}
        />
        <FieldHint className="tabular-nums">
          {t('twilioIntegration.greetingCount', { length: greeting.length, max: longest })}
        </FieldHint>
      </Field>
      {lacksGreeting(state, settings) && <Callout tone="warning" title={t('twilioIntegration.greetingNeeded')} />}
      <Disclosure
        words={disclosesItself ? disclosure_template : undefined}
        greeting={greeting}
        longest={longest}
        onChange={change}
      />
    </StepCard>
  );
}
