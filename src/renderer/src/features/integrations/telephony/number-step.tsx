import { useState } from 'react';
import { isPhoneNumber } from '#shared/utils/phone-number.ts';
import type { CallSettings } from '#shared/wire/calls.ts';
import { CodeBlock } from '#page/components/code-block.tsx';
import { Field, FieldError, FieldHint, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { normalizePhone } from '#page/lib/calls/phone.ts';
import { toast } from '#page/lib/toast.ts';
import type { StepStatus } from './setup-status.ts';
import { StepCard } from './step-card.tsx';
import { saveCalls } from './telephony-api.ts';
import type { SetupActions } from './use-setup-actions.ts';
import { WorkButton } from './work-button.tsx';

interface NumberStepProps {
  webhook: string;
  /** None from a backend that makes no calls itself. */
  settings: CallSettings | undefined;
  status: StepStatus;
  actions: SetupActions;
}

/** The number that people call, and that calls are made from. */
export function NumberStep({ webhook, settings, status, actions: { busy, faults, run } }: NumberStepProps) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState<string | null>(null);
  const number = typed ?? settings?.from_number ?? '';
  const dialled = normalizePhone(number);
  const wrong = dialled !== '' && !isPhoneNumber(dialled);
  const editable = settings?.from_number !== undefined;

  async function save() {
    if (await run('number', () => saveCalls({ from_number: dialled }), 'number')) return;
    setTyped(null);
    toast.success(t('common.saved'));
  }

  return (
    <StepCard
      step="number"
      title={t('twilioIntegration.stepNumber')}
      description={t('twilioIntegration.stepNumberHint')}
      status={status}
      locked={busy !== null}
      fault={faults.number}
      onSave={save}
      footer={
        editable && (
          <WorkButton working={busy === 'number'} disabled={wrong} type="submit">
            {t('common.save')}
          </WorkButton>
        )
      }
    >
      {editable && (
        <Field invalid={wrong}>
          <FieldLabel>{t('twilioIntegration.phoneNumber')}</FieldLabel>
          <Input
            type="tel"
            dir="ltr"
            autoComplete="off"
            placeholder="+15551234567"
            className="text-page-start"
            value={number}
            onValueChange={setTyped}
          />
          {wrong ? (
            <FieldError match>{t('twilioIntegration.phoneNumberInvalid')}</FieldError>
          ) : (
            <FieldHint>{t('twilioIntegration.phoneNumberHint')}</FieldHint>
          )}
        </Field>
      )}
      {webhook ? (
        <>
          <CodeBlock title={t('twilioIntegration.webhookUrl')} code={webhook} />
          <ol className="grid list-decimal gap-1 ps-5">
            <li>{t('twilioIntegration.consoleOpen')}</li>
            <li>{t('twilioIntegration.consoleVoice')}</li>
            <li>{t('twilioIntegration.consolePaste')}</li>
          </ol>
        </>
      ) : (
        <p className="text-muted-foreground">{t('twilioIntegration.webhookNeedsTunnel')}</p>
      )}
    </StepCard>
  );
}
