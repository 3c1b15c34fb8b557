/*
 * Shows the form for the Twilio account: its SID, and a token that can be entered, replaced or
 * removed. What is typed stays in local state until a save succeeds, while the stored SID and the
 * mere fact of a stored token come from the state passed in. Saving and removing both go through
 * the shared run function, which also supplies the busy and fault marks. Over an open line the
 * token field is disabled and the token is kept out of the request.
 */
import { ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import type { TwilioState } from '#shared/wire/telephony.ts';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { CodeInput } from '#page/components/ui/code-input.tsx';
import { Field, FieldError, FieldHint, FieldLabel } from '#page/components/ui/field.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { toast } from '#page/lib/toast.ts';
import { remoteAuth } from '../setups/address.ts';
import type { StepStatus } from './setup-status.ts';
import { StepCard } from './step-card.tsx';
import { saveTelephony } from './telephony-api.ts';
import type { SetupActions } from './use-setup-actions.ts';
import { WorkButton } from './work-button.tsx';

/**
 * AC and 32 hexadecimal digits, so 34 characters, in either case.
 */
const ACCOUNT_SID = /^AC[\da-f]{32}$/i;

interface StepProps {
  state: TwilioState;
  status: StepStatus;
  /**
   * busy names the action under way. Any action locks this card, but only account and remove show
   * as working on its buttons.
   */
  actions: SetupActions;
}

/** The account at the telephone provider. Its token goes to the backend once, and never comes back. */
export function AccountStep({ state, status, actions: { busy, faults, run } }: StepProps) {
  const { t } = useTranslation();
  // Null means untouched and shows the stored SID; an empty string means the user has cleared the
  // field, and must not bring the stored one back.
  const [typedSid, setTypedSid] = useState<string | null>(null);
  const [token, setToken] = useState('');
  const [replacing, setReplacing] = useState(false);
  const sid = typedSid ?? state.account_sid;
  // Without a stored token the field stays open, whatever replacing says.
  const editing = replacing || !state.has_auth_token;
  const openLine = useOpenLine();
  // An empty field isn't marked, and spaces around a pasted SID don't count.
  const wrong = sid !== '' && !ACCOUNT_SID.test(sid.trim());

  // Also clears the typed token, so it doesn't linger in the state or reappear when the field is
  // next opened.
  const endReplacing = () => {
    setToken('');
    setReplacing(false);
  };

  async function save() {
    // The token is left out unless it was really typed: opening the field and leaving it blank
    // sends the SID alone. The check of the line stands here too, so a token typed before the line
    // became open isn't sent.
    const change = { account_sid: sid.trim(), ...(editing && token && !openLine && { auth_token: token }) };
    // A truthy result ends the save here: what was typed stays in the form, and no message claims
    // success.
    if (await run('account', () => saveTelephony(change), 'account')) return;
    // Goes back to showing the SID from the state, now that the typed one has been handed over.
    setTypedSid(null);
    endReplacing();
    toast.success(t('common.saved'));
  }

  async function remove() {
    // An empty token stands for removal. If telephony is on, the same request turns it off, so it
    // isn't left enabled without a token. No secret is sent, so this also works over an open line.
    const change = { auth_token: '', ...(state.enabled && { enabled: false }) };
    if (await run('remove', () => saveTelephony(change), 'account')) return;
    endReplacing();
    toast.success(t('common.saved'));
  }

  return (
    <StepCard
      step="account"
      title={t('twilioIntegration.stepAccount')}
      description={t('twilioIntegration.stepAccountHint')}
      status={status}
      locked={busy !== null}
      fault={faults.account}
      onSave={save}
      footer={
        <>
          <WorkButton working={busy === 'account'} disabled={editing && openLine} type="submit">
            {t('twilioIntegration.saveAndCheck')}
          </WorkButton>
          <p className="min-w-0 flex-[1_1_14rem] text-xs text-muted-foreground">{t('twilioIntegration.checkHint')}</p>
        </>
      }
    >
      {state.account_refused && <Callout tone="warning" title={t('twilioIntegration.accountRefused')} />}
      <Field invalid={wrong}>
        <FieldLabel>{t('twilioIntegration.accountSid')}</FieldLabel>
        <CodeInput placeholder="AC…" value={sid} onValueChange={setTypedSid} />
        {wrong && <FieldError match>{t('twilioIntegration.error_invalid_account_sid')}</FieldError>}
      </Field>
      {editing ? (
        <Field>
          <FieldLabel>{t('twilioIntegration.authToken')}</FieldLabel>
          <div className="flex gap-2">
            <CodeInput
              secret
              autoComplete="new-password"
              disabled={openLine}
              value={openLine ? '' : token}
              onValueChange={setToken}
            />
            {state.has_auth_token && (
              <Button variant="ghost" onClick={endReplacing}>
                {t('common.cancel')}
              </Button>
            )}
          </div>
          <FieldHint className={openLine ? 'text-warning-foreground' : undefined}>
            {t(openLine ? 'integrationCatalog.apiInsecureHint' : 'twilioIntegration.authTokenHint')}
          </FieldHint>
        </Field>
      ) : (
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
          <div className="min-w-0 flex-[1_1_14rem]">
            <p className="font-medium">{t('twilioIntegration.authToken')}</p>
            <p className="flex items-center gap-1.5 text-xs text-muted-foreground">
              <ShieldCheck aria-hidden className="size-3.5 text-success" />
              {t('twilioIntegration.authTokenStored')}
            </p>
          </div>
          <Button variant="outline" size="sm" onClick={() => setReplacing(true)}>
            {t('twilioIntegration.replace')}
          </Button>
          <WorkButton variant="ghost" size="sm" working={busy === 'remove'} onClick={() => void remove()}>
            {t('twilioIntegration.remove')}
          </WorkButton>
        </div>
      )}
    </StepCard>
  );
}

/** Whether anybody on the way to the backend could read what is sent. */
function useOpenLine(): boolean {
  const { baseUrl } = useBackendStatus();
  // An empty base address means the page's own origin, and the fallback is needed because
  // remoteAuth throws on an address it can't parse. A page opened from another computer over http
  // counts as open; https or localhost doesn't.
  return remoteAuth(baseUrl || location.origin) === 'insecure';
}
