/*
 * Shows the backend's proxy address with its password masked, and saves or clears it. The text
 * passes through maskProxy on its way to the field and through unmaskProxy on its way back. A save
 * writes the environment variables, reads the system information again and then drops the draft.
 */
import { useState } from 'react';
import { FieldWarning } from '#page/components/settings/field-warning.tsx';
import { SavedNote } from '#page/components/settings/saved-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { CodeInput } from '#page/components/ui/code-input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain } from '#page/lib/api/backend-setting.ts';
import { useSystemInfo } from '#page/lib/backend/system-info.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { maskProxy, unmaskProxy } from '#shared/utils/proxy-password.ts';
import { saveProxyPreference } from './save-proxy.ts';

/** One proxy for all that the backend fetches. Its password shows as dots, which stand for it when they are saved. */
export function ProxyRow() {
  const { t } = useTranslation();
  const { data: system, isPending, isError, refetch } = useSystemInfo();
  const stored = system?.proxy_url ?? '';
  // Null shows the masked stored address; an empty string is a draft of its own, so the field can
  // be emptied by hand.
  const [typed, setTyped] = useState<string | null>(null);
  const { run, busy, failure, done, forget, dismiss } = useOneAction();
  const shown = maskProxy(stored);
  const address = typed ?? shown;
  // The address to save, with the stored password put back for its dots. Undefined blocks saving
  // and asks for the password again.
  const whole = unmaskProxy(address.trim(), stored);
  // Blank text isn't savable, because clearing has its own button. The unchanged masked address
  // isn't either, as there is nothing new to write.
  const savable = address.trim() !== '' && address.trim() !== shown && whole !== undefined;

  const save = (next: string) =>
    run(async () => {
      await saveProxyPreference(next);
      // By default refetch resolves even when it fails. Throwing instead keeps the draft from
      // being dropped in favour of an old stored address.
      await refetch({ throwOnError: true });
      setTyped(null);
    });

  return (
    <>
      <SettingsRow
        id="network-proxy"
        title={t('settings.proxy')}
        description={t('settings.proxy_desc')}
        below={
          <form
            className="flex flex-wrap items-center gap-2"
            onSubmit={(event) => {
              event.preventDefault();
              if (savable && !busy) void save(whole);
            }}
          >
            <CodeInput
              className="w-auto flex-[1_1_14rem]"
              aria-labelledby="network-proxy"
              placeholder="http://proxy.example:8080"
              disabled={busy || (isPending && !isError)}
              value={address}
              onValueChange={(next) => {
                setTyped(next);
                forget();
              }}
            />
            <Button variant="ghost" disabled={busy || (!address && !stored)} onClick={() => void save('')}>
              {t('settings.proxy_clear')}
            </Button>
            <Button type="submit" variant="outline" disabled={busy || !savable}>
              {t('common.save')}
            </Button>
            <FieldWarning>{whole === undefined && t('settings.proxy_password_again')}</FieldWarning>
          </form>
        }
      >
        <SavedNote>{done && t(address ? 'settings.proxy_saved' : 'settings.proxy_cleared')}</SavedNote>
      </SettingsRow>
      {(failure || isError) && (
        <SettingsRetry reason={failure?.reason} onRetry={() => readAgain({ refetch, dismiss })} />
      )}
    </>
  );
}
