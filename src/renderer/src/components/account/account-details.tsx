/*
 * Shows the signed-in account as a card with photo, name, mail address and tools, or as an error
 * callout when there is no profile but a reason for it. Everything is drawn from the `state` that
 * the parent passes in; the component itself remembers only whether a refresh is running.
 * Retrying, signing out and renaming go back to the parent through callbacks, and a new `state`
 * brings their outcome.
 */
import { Camera, LogOut, Mail, RefreshCw, UserRoundCog } from 'lucide-react';
import { useState } from 'react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { accountNames } from '#page/lib/account/names.ts';
import { openWebLink } from '#page/lib/web-link.ts';
import { cn } from '#page/lib/cn.ts';
import type { AccountState } from '#shared/wire/account.ts';
import { AccountName } from './account-name.tsx';
import { Avatar } from './avatar.tsx';

interface AccountDetailsProps {
  state: AccountState;
  /** Reads the account again; never fails. */
  onRetry?: () => Promise<void>;
  /**
   * Without it there is no sign-out button.
   */
  onSignOut?: () => void;
  /** Fails when the cloud refuses the name. */
  onRename?: (name: string) => Promise<void>;
}

/** Who is signed in, and what can be done about it. */
export function AccountDetails({ state, onRetry, onSignOut, onRename }: AccountDetailsProps) {
  const { t } = useTranslation();
  // Shared by the callout's retry button and the card's refresh tool: whichever is shown is
  // disabled and marked busy while a refresh runs.
  const [refreshing, setRefreshing] = useState(false);
  const { signedIn, profile, profileError, links } = state;
  // Stands below the hooks, because React needs the same hooks in the same order at every render,
  // signed in or not.
  if (!signedIn) return null;

  async function refresh() {
    // Keeps a second refresh from starting beside a running one, and makes the call harmless
    // without a callback.
    if (!onRetry || refreshing) return;
    setRefreshing(true);
    // There is no `try` here because `onRetry` promises not to fail. If it did reject, the next
    // line would be skipped and the buttons would stay disabled.
    await onRetry();
    setRefreshing(false);
  }

  if (!profile) {
    // Neither a profile nor an error: there is nothing to tell yet, so nothing is drawn. With an
    // error, `offline` is put into translated words, and any other reason is shown as it came.
    if (profileError === null) return null;
    return (
      <Callout
        tone="error"
        title={t('account.details_failed', {
          reason: profileError === 'offline' ? t('account.no_answer') : profileError,
        })}
        actions={
          <Button
            variant="outline"
            size="sm"
            aria-busy={refreshing}
            disabled={refreshing}
            onClick={() => void refresh()}
          >
            {t('account.retry')}
          </Button>
        }
      />
    );
  }

  // The name labels the whole group and the photo too; the mail line is left out when `email` is
  // empty.
  const { name, email } = accountNames(profile);
  return (
    <div
      role="group"
      aria-label={t('account.signed_in_as', { name })}
      className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg border bg-card px-4 py-3"
    >
      <Photo name={name} url={profile.avatarUrl} page={links?.profile} />
      <div className="min-w-40 flex-1">
        <AccountName shown={name} displayName={profile.displayName} onRename={onRename} />
        {email && (
          <p className="flex items-center gap-1.5 text-xs text-muted-foreground">
            <Mail aria-hidden className="size-3.5 shrink-0" />
            <span className="truncate" title={email}>
              {email}
            </span>
          </p>
        )}
      </div>
      <div className="ms-auto flex items-center gap-1">
        {links && (
          <ExternalLink href={links.profile} showIcon={false}>
            <UserRoundCog aria-hidden />
            {t('account.manage_profile')}
          </ExternalLink>
        )}
        {onRetry && (
          <IconTool
            label={t('account.refresh')}
            aria-busy={refreshing}
            disabled={refreshing}
            onClick={() => void refresh()}
          >
            <RefreshCw aria-hidden className={cn(refreshing && 'animate-spin motion-reduce:animate-none')} />
          </IconTool>
        )}
        {onSignOut && (
          <IconTool label={t('account.sign_out')} className="hover:text-destructive-foreground" onClick={onSignOut}>
            <LogOut aria-hidden />
          </IconTool>
        )}
      </div>
    </div>
  );
}

/** Pictures are changed on the website. */
function Photo({ name, url, page }: { name: string; url: string | null; page: string | undefined }) {
  const { t } = useTranslation();
  const avatar = <Avatar name={name} url={url} large />;
  // Without account links there is no page to change the picture on, so the avatar stays a plain
  // image and not a button that leads nowhere. With a page, the avatar becomes the button's
  // content, and a failure to open the page is dropped silently.
  if (!page) return avatar;
  const label = t('account.change_photo');
  return (
    <Tooltip>
      <TooltipTrigger
        render={
          <button
            type="button"
            aria-label={label}
            className="group relative rounded-full"
            onClick={() => void openWebLink(page).catch(() => {})}
          />
        }
      >
        {avatar}
        <span className="absolute inset-0 grid place-items-center rounded-full bg-black/55 text-white opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100 motion-reduce:transition-none">
          <Camera aria-hidden className="size-4" />
        </span>
      </TooltipTrigger>
      <TooltipContent side="bottom">{label}</TooltipContent>
    </Tooltip>
  );
}
