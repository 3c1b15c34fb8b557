/*
 * Lists the places a hub token can come from, marks the active one, and lets the user check, save
 * or clear tokens. Checking, saving and clearing run through one shared action, so they share its
 * busy state and its failure. The list is drawn from one cached token state, which checking
 * replaces with its own answer and which saving and clearing have read again.
 */
import { useIsFetching } from '@tanstack/react-query';
import { KeyRound } from 'lucide-react';
import { useState, type FormEvent } from 'react';
import { SavedNote } from '#page/components/settings/saved-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { CodeInput } from '#page/components/ui/code-input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { keepAnswer, readAgain } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { withoutSign } from '#page/lib/format/sign.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import * as tokenRoutes from '#shared/wire/routes/hub-token.ts';
import { ClearToken } from './clear-token.tsx';
import { checkTokens, useTokenState } from './token-state.ts';
import { TokenSourceRow } from './token-source-row.tsx';

const refresh = () => queryClient.invalidateQueries({ queryKey: queryKeys.hfTokenState });

/** The account at the model hub that guarded models are downloaded with. */
export function HuggingFaceToken() {
  const { t } = useTranslation();
  const { data: state, isPending, isError, refetch } = useTokenState();
  // Counts fetches of the token state wherever they were started, so the controls are also locked
  // while a refresh is under way.
  const reading = useIsFetching({ queryKey: queryKeys.hfTokenState }) > 0;
  const [token, setToken] = useState('');
  const { run, running, failure, done, forget, dismiss, ...action } = useOneAction<'check' | 'save'>();
  const busy = action.busy || reading;
  const checking = running === 'check';
  // A token from the environment can't be cleared here. If env is the only source that is set, the
  // clear button stays away, as it does before the state has loaded.
  const removable = state?.sources.some(({ source, set }) => set && source !== 'env');

  const check = () => run(async () => keepAnswer(queryKeys.hfTokenState, await checkTokens()), 'check');

  function save(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (!token.trim()) return;
    void run(async () => {
      await apiJson(tokenRoutes.save, { json: { token: token.trim() } });
      // Reached only when the request has succeeded, so a failed save leaves the typed token in
      // the field for another try.
      setToken('');
      // Awaited so that the action lasts until the mounted list has been read again.
      await refresh();
    }, 'save');
  }

  // Runs under the name save, so the saved note appears after clearing as well.
  const clear = (alsoCli: boolean) =>
    run(async () => {
      // A false is turned into undefined, so the query carries either true or no value.
      await apiJson(tokenRoutes.forget, { query: { also_clear_hf_cli: alsoCli || undefined } });
      await refresh();
    }, 'save');

  // The skeleton shows only while no state has arrived. If a later read fails, the rows already
  // known stay and the retry notice joins them; retrying reads the state again and does not repeat
  // a failed save.
  return (
    <SettingsSection title={t('settings.hf_token_input')} icon={<KeyRound />}>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3">
        <p className="min-w-0 flex-[1_1_16rem] text-xs text-muted-foreground">{t('settings.hf_token_sources')}</p>
        <SavedNote>{done?.name === 'save' && withoutSign(t('credentials.saved'))}</SavedNote>
        <Button variant="outline" disabled={busy} aria-busy={checking} onClick={() => void check()}>
          {checking && <Spinner />}
          {t('settings.hf_token_test_now')}
        </Button>
      </div>
      {state
        ? state.sources.map((source) => (
            <TokenSourceRow key={source.source} source={source} active={source.source === state.active} />
          ))
        : isPending && <SettingsRowsSkeleton label={t('common.loading')} rows={3} />}
      <form
        aria-label={t('settings.hf_token_input')}
        className="flex flex-wrap items-center gap-2 px-4 py-3"
        onSubmit={save}
      >
        <CodeInput
          secret
          className="w-auto flex-[1_1_12rem]"
          aria-label={t('settings.hf_token_input')}
          placeholder="hf_…"
          disabled={busy}
          value={token}
          onValueChange={(next) => {
            setToken(next);
            forget();
          }}
        />
        <Button type="submit" variant="outline" disabled={busy || !token.trim()}>
          {t('common.save')}
        </Button>
        {removable && <ClearToken disabled={busy} onClear={clear} />}
      </form>
      {(failure || isError) && (
        <SettingsRetry reason={failure?.reason} onRetry={() => readAgain({ refetch, dismiss })} />
      )}
    </SettingsSection>
  );
}
