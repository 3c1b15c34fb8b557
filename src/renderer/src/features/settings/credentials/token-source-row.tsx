/*
 * Renders one settings row for one place a token can come from: whether it is set there, its
 * masked form, how its check went and whether it is the one in use. The row only displays what it
 * is given; the check's outcome is left to a small badge component that appears for tokens that
 * are set.
 */
import { CircleAlert, CircleCheck } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { TokenSource } from '#shared/wire/outside.ts';
import { sourceKeys } from './token-state.ts';

/** What is known of the token from one place. */
export function TokenSourceRow({ source, active }: { source: TokenSource; active: boolean }) {
  const { t } = useTranslation();
  return (
    <SettingsRow
      id={`token-${source.source}`}
      title={t(sourceKeys[source.source])}
      description={
        source.set && source.masked ? (
          <span dir="ltr" className="font-mono">
            {source.masked}
          </span>
        ) : undefined
      }
    >
      <span className="text-xs text-muted-foreground">
        {t(source.set ? 'settings.hf_token_set' : 'settings.hf_token_not_set')}
      </span>
      {source.set && <Verdict source={source} />}
      {active && <Badge variant="secondary">{t('settings.hf_token_active')}</Badge>}
    </SettingsRow>
  );
}

/**
 * Tells three cases apart, not two: no boolean means not checked, true means accepted, false means
 * the check failed.
 */
function Verdict({ source: { whoami_ok, whoami_user } }: { source: TokenSource }) {
  const { t } = useTranslation();
  // Must come before the truth test below, or a token nobody has checked would show as failed.
  if (typeof whoami_ok !== 'boolean')
    return <span className="text-xs text-muted-foreground">{t('settings.hf_token_not_checked')}</span>;
  // The user name may be missing or empty even when the check went well; the badge then says only
  // that the token is verified.
  return whoami_ok ? (
    <Badge variant="success">
      <CircleCheck aria-hidden />
      {whoami_user || t('settings.hf_token_verified')}
    </Badge>
  ) : (
    <Badge variant="destructive">
      <CircleAlert aria-hidden />
      {t('settings.hf_token_whoami_failed')}
    </Badge>
  );
}
