/*
 * Shows a yes or no question about the account while the account state says it is available and
 * nobody has been prompted. Both answers go through setSwitches, and the section disappears once
 * the state no longer asks for one. The parent is told through onRequirementChange whether an
 * answer is still due.
 */
import { UserRound } from 'lucide-react';
import { useEffect } from 'react';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useAccount } from '#page/lib/account/use-account.ts';

/** Asks once whether the cloud account is wanted. Until somebody says yes, nothing is sent there. */
export function AccountConsent({ onRequirementChange }: { onRequirementChange?: (required: boolean) => void }) {
  const { t } = useTranslation();
  const account = useAccount();
  const { state } = account;
  // A state that hasn't arrived yet counts as not required, so nothing flashes up while it loads.
  const required = state !== undefined && state.available && !state.prompted;
  // Must stand before the early return: the parent needs to hear false as well, or its step would
  // stay blocked after the answer.
  useEffect(() => onRequirementChange?.(required), [onRequirementChange, required]);
  if (!required) return null;
  return (
    <SettingsSection title={t('account.title')} icon={<UserRound />}>
      <div className="grid gap-4 p-4">
        <p>{t('account.setup_body')}</p>
        <div className="grid gap-2 sm:grid-cols-2">
          <Button variant="outline" onClick={() => void account.setSwitches({ accountEnabled: true })}>
            {t('account.use_yes')}
          </Button>
          <Button
            variant="outline"
            onClick={() => void account.setSwitches({ accountEnabled: false, syncEnabled: false })}
          >
            {t('account.use_no')}
          </Button>
        </div>
      </div>
    </SettingsSection>
  );
}
