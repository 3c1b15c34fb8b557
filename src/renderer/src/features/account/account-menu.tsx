/*
 * Shows the account as one control whose form follows the account state: nothing, a sign-in
 * button, or an avatar with a menu. AccountMenu reads the state once and hands it, with the
 * sign-out action, to the signed-in form. Notices go a separate way, as toasts, and don't depend
 * on which form is drawn. Signing in, signing out and opening the settings all run through
 * runRendererTask under a name of their own.
 */
import { LogOut, UserRound, UserRoundCog } from 'lucide-react';
import { useEffect } from 'react';
import { Avatar } from '#page/components/account/avatar.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Menu, MenuContent, MenuItem, MenuSeparator, MenuTrigger } from '#page/components/ui/menu.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { accountNames } from '#page/lib/account/names.ts';
import { useAccount } from '#page/lib/account/use-account.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { toast } from '#page/lib/toast.ts';
import type { AccountState } from '#shared/wire/account.ts';

const SETTINGS = '/settings/account';
/**
 * One fixed id for the notices of this file, so that the effect which raised a toast can also
 * dismiss it later without keeping a handle.
 */
const NOTICE_ID = 'account-notice';

/** The account in the window's corner; nothing while it isn't wanted. */
export function AccountMenu() {
  const { t } = useTranslation();
  const account = useAccount();
  const { state } = account;
  // Must stay above the returns below: hooks have to run in the same order on every render. It
  // also means that a notice is told while the control itself is hidden. Before the state is
  // there, null is passed, which counts as no notice.
  useNotice(state?.notice ?? null);
  if (!state?.available || !state.accountEnabled) return null;
  if (state.signedIn) return <SignedIn state={state} onSignOut={account.signOut} />;
  // While a sign-in is under way the button is disabled and its label tells the person to go on in
  // the browser. The hidden output element is there in both cases and only its text changes, since
  // screen readers announce a change within a live region more reliably than a region that has
  // just appeared.
  const waiting = state.signingIn;
  const label = t(waiting ? 'account.continue_in_browser' : 'account.sign_in');
  return (
    <>
      <IconTool
        label={label}
        className="rounded-full"
        disabled={waiting}
        aria-busy={waiting}
        onClick={() => runRendererTask('Sign in', account.signIn)}
      >
        {waiting ? <Spinner className="motion-reduce:animate-none" /> : <UserRound aria-hidden />}
      </IconTool>
      <output className="sr-only">{waiting && label}</output>
    </>
  );
}

/** What became of a sign-in shows in the settings; everywhere else it is told. */
function useNotice(notice: AccountState['notice']): void {
  const { t } = useTranslation();
  const { isShown } = usePages();
  useEffect(() => {
    // Three outcomes: null takes the toast away, 'offline' neither shows nor removes one, and
    // another notice becomes an error toast unless the account settings are on screen at that
    // moment.
    if (notice === null) toast.dismiss(NOTICE_ID);
    else if (notice !== 'offline' && !isShown(SETTINGS)) toast.error(t(`account.${notice}`), { id: NOTICE_ID });
    // A change of page tells nothing anew.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [notice]);
}

function SignedIn({ state, onSignOut }: { state: AccountState; onSignOut: () => Promise<void> }) {
  const { t } = useTranslation();
  const pages = usePages();
  const { name, email } = accountNames(state.profile ?? { displayName: null, email: null });
  const photo = state.profile?.avatarUrl;
  return (
    <Menu>
      <MenuTrigger
        render={
          <Button
            variant="ghost"
            size="icon-sm"
            className="rounded-full"
            aria-label={name || t('account.menu_settings')}
            title={name || undefined}
          >
            <Avatar name={name} url={photo} />
          </Button>
        }
      />
      <MenuContent align="end" className="w-72">
        <div className="flex items-center gap-3 p-2">
          <Avatar name={name} url={photo} large />
          <div className="min-w-0">
            {name && <p className="truncate font-medium">{name}</p>}
            {email && <p className="truncate text-xs text-muted-foreground">{email}</p>}
          </div>
        </div>
        {pages.hasPage(SETTINGS) && (
          <>
            <MenuSeparator />
            <MenuItem onClick={() => runRendererTask('Open account settings', () => pages.navigate(SETTINGS))}>
              <UserRoundCog aria-hidden />
              {t('account.menu_settings')}
            </MenuItem>
          </>
        )}
        <MenuSeparator />
        <MenuItem onClick={() => runRendererTask('Sign out', onSignOut)}>
          <LogOut aria-hidden />
          {t('account.sign_out')}
        </MenuItem>
      </MenuContent>
    </Menu>
  );
}
