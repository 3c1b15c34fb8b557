/*
 * Shows one translation service as a settings row with a small form, one input for each of its
 * settings. Typed text lives only in this component until the form is sent; then each filled field
 * is written to the backend in turn, and the engine list is fetched anew so that the placeholders
 * tell whether the service is configured. Stored values are not read back into the inputs, which
 * therefore start empty.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useState, type FormEvent } from 'react';
import { FailureNote } from '#page/components/settings/failure-note.tsx';
import { SavedNote } from '#page/components/settings/saved-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { CodeInput } from '#page/components/ui/code-input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { setBackendEnv } from '#page/lib/backend/set-env.ts';
import { useTranslationEngines } from '#page/lib/engines/translation-engines.ts';
import { withoutSign } from '#page/lib/format/sign.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { KnownProvider } from '#shared/wire/translation-providers.ts';
import { PROVIDER_FIELDS } from './provider-fields.ts';

/** One service: only what is typed is saved, and an empty field changes nothing. */
export function ProviderCredentials({ provider: { id, name, settings } }: { provider: KnownProvider }) {
  const { t } = useTranslation();
  // Keyed by env name. A field nobody has touched has no entry, which is why the input falls back
  // to an empty string.
  const [typed, setTyped] = useState<Readonly<Record<string, string>>>({});
  const { run, busy, failure, done, forget } = useOneAction();
  // False as well while the engines are still loading or when none has this id, so the key field
  // then asks for a key instead of saying that one is stored.
  const stored = useTranslationEngines().data?.engines.find((engine) => engine.id === id)?.configured === true;
  // Trimmed before it counts: ' abc ' is saved as 'abc', while three spaces become empty and are
  // left out. The order of the settings is also the order of saving.
  const changes = settings.flatMap(({ env }) => {
    const value = typed[env]?.trim();
    return value ? [{ env, value }] : [];
  });

  function save(event: FormEvent) {
    event.preventDefault();
    // The button is disabled in this case too, but the handler keeps the rule by itself.
    if (changes.length === 0) return;
    void run(async () => {
      // One after the other. If a write rejects, the later ones are not sent and the typed text
      // stays; those before it have already been made.
      for (const { env, value } of changes) await setBackendEnv(env, value);
      setTyped({});
      await queryClient.invalidateQueries({ queryKey: queryKeys.translationEngines });
    });
  }

  return (
    <SettingsRow
      id={`credential-${id}`}
      title={name}
      className="min-h-0 pb-2"
      below={
        <form className="flex flex-wrap items-end gap-2" onSubmit={save}>
          {settings.map(({ env, secret }) => {
            const { label, placeholderKey, placeholder } = PROVIDER_FIELDS[env];
            return (
              <label key={env} className="grid min-w-0 flex-[1_1_15rem] gap-1 text-xs text-muted-foreground">
                {t(label)}
                <CodeInput
                  secret={secret}
                  className="text-foreground"
                  aria-label={joinFacts([name, t(label)])}
                  placeholder={
                    secret
                      ? t(stored ? 'settings.llmp_key_stored' : (placeholderKey ?? 'settings.llmp_key_paste'))
                      : placeholder
                  }
                  disabled={busy}
                  value={typed[env] ?? ''}
                  onValueChange={(value) => {
                    // Builds on the latest state and copies the other entries, so typing in one
                    // field keeps what stands in the others.
                    setTyped((before) => ({ ...before, [env]: value }));
                    forget();
                  }}
                />
              </label>
            );
          })}
          <Button type="submit" variant="outline" disabled={busy || changes.length === 0}>
            {t('common.save')}
          </Button>
        </form>
      }
    >
      <FailureNote failure={failure} />
      <SavedNote>{done && withoutSign(t('credentials.saved'))}</SavedNote>
    </SettingsRow>
  );
}
