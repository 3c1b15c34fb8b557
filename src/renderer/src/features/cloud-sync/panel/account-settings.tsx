/*
 * Lets a person switch account features on or off, sign in and out, and switch sync on. Everything
 * shown comes from the account state, and the handlers go through the same `useAccount` object, so
 * nothing is kept here between renders. Each level opens the next: account features bring the
 * session row or the details card and the sync switch, and the sync panel is mounted only when
 * features, sign-in and sync are all on. Notes about the last notice and about a session that
 * isn't remembered follow below the section.
 */
import { UserRound } from 'lucide-react';
import { AccountDetails } from '#page/components/account/account-details.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useAccount } from '#page/lib/account/use-account.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { CloudSyncPanel } from './cloud-sync-panel.tsx';

/** The optional account, and what it is good for. */
export function AccountSettings() {
  const { t } = useTranslation();
  const account = useAccount();
  const { state } = account;
  // Without a state yet, or with accounts not available, the whole page part stays empty. The
  // destructuring below relies on this check.
  if (!state?.available) return null;
  const { accountEnabled, syncEnabled, signedIn, signingIn, profile, notice, remembered } = state;
  // Decides where signing out is offered: in the details card once there is a profile, else in the
  // session row below. Signed in with `profile` still null gives false, so the row shows its
  // sign-out button and the card gets neither handler.
  const hasCard = accountEnabled && signedIn && profile !== null;
  const signOut = () => runRendererTask('Sign out', account.signOut);

  // The sync switch is locked only when signed out with sync off. Someone who is signed out while
  // sync is still on can therefore turn it off, but not on again before signing in.
  return (
    <>
      {accountEnabled && (
        <AccountDetails
          state={state}
          onRetry={() => account.refresh()}
          {...(hasCard && {
            onSignOut: signOut,
            onRename: (name: string) => account.updateProfile({ display_name: name }),
          })}
        />
      )}
      <SettingsSection title={t('account.title')} icon={<UserRound />}>
        <SettingsRow id="account-features" title={t('account.features')} description={t('account.features_desc')}>
          <Switch
            aria-labelledby="account-features"
            checked={accountEnabled}
            onCheckedChange={(isOn) => void account.setSwitches({ accountEnabled: isOn })}
          />
        </SettingsRow>
        {accountEnabled && !hasCard && (
          // Until the profile is there, nobody knows the person's name.
          <SettingsRow id="account-session" title={t('account.title')}>
            {signedIn ? (
              <Button variant="outline" onClick={signOut}>
                {t('account.sign_out')}
              </Button>
            ) : signingIn ? (
              <>
                <output className="text-muted-foreground">{t('account.continue_in_browser')}</output>
                <Button variant="outline" onClick={() => runRendererTask('Cancel sign-in', account.cancelSignIn)}>
                  {t('account.cancel')}
                </Button>
              </>
            ) : (
              <Button onClick={() => runRendererTask('Sign in', account.signIn)}>{t('account.sign_in')}</Button>
            )}
          </SettingsRow>
        )}
        {accountEnabled && (
          <SettingsRow id="account-sync" title={t('account.sync')} description={t('account.sync_desc')}>
            <Switch
              aria-labelledby="account-sync"
              checked={syncEnabled}
              disabled={!signedIn && !syncEnabled}
              onCheckedChange={(isOn) => void account.setSwitches({ syncEnabled: isOn })}
            />
          </SettingsRow>
        )}
        {accountEnabled && signedIn && syncEnabled && <CloudSyncPanel account={state.accountId} />}
      </SettingsSection>
      {accountEnabled && notice && <SettingsNote announced>{t(`account.${notice}`)}</SettingsNote>}
      {accountEnabled && !remembered && <SettingsNote>{t('account.not_remembered')}</SettingsNote>}
    </>
  );
}
