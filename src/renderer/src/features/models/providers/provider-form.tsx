/*
 * Lays out the settings of a language model provider, choosing the rows by its transport, by
 * whether it is local and by what it supports. The typed values, the running action and its result
 * live in `useProviderForm`; the code here derives from them what is disabled, missing or in need
 * of a warning. A change goes out through `edit`, a button press through `run`, and the result
 * comes back as `form.outcome` for `ProviderOutcome` or as `listing` for the buttons under the
 * model field.
 */
import { Disclosure } from '#page/components/disclosure.tsx';
import { FieldWarning } from '#page/components/settings/field-warning.tsx';
import { RowInput } from '#page/components/settings/row-input.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { isOtherServer } from '#shared/utils/other-server.ts';
import type { LlmProvider } from '#shared/wire/language-models.ts';
import { ModelNames } from './model-names.tsx';
import { ProviderOutcome } from './provider-outcome.tsx';
import type { ProviderAction } from './provider-requests.ts';
import { useProviderForm } from './use-provider-form.ts';

/** The settings of one provider, and what can be done with them. */
export function ProviderForm({ provider, active }: { provider: LlmProvider; active: boolean }) {
  const { t } = useTranslation();
  const form = useProviderForm(provider);
  const { fields, edit, running, listing, run } = form;
  const { transport, local, needs_account, activation_blocked, active_from_env } = provider;
  const busy = running !== null;
  const program = transport === 'cli';
  // `has_api_key` decides whenever it is set, even as false. Only when it is null or undefined
  // does `has_key` count, and then not for a local provider.
  const hasKey = provider.has_api_key ?? (!local && provider.has_key);
  // True when a stored key exists outside the environment but the typed address counts as another
  // server than the saved one. The form then treats the key as absent: the placeholder asks for it
  // anew and the address row warns until something is typed as key.
  const keyLeft = hasKey && !provider.key_from_env && isOtherServer(provider.base_url, fields.base_url);

  const { failure, check } = form.outcome;
  // A configuration error arrives in two ways: as a failed request, which `failureOf` maps from
  // status 400, or as a check that the provider answered with kind `config`. Empty fields are
  // marked invalid only after one of these, so a form just opened shows no errors.
  const lacking = failure === 'settings.llmp_err_config' || (check?.ok === false && check.kind === 'config');
  // A blank key is no gap for a local provider, nor where a stored key still fits the address.
  // With a stored key and an unchanged address a blank `api_key` is not missing; once the address
  // points to another server, it is.
  const isMissing = (name: 'account_id' | 'api_key' | 'base_url' | 'model') =>
    !fields[name]?.trim() && !(name === 'api_key' && (local || (hasKey && !keyLeft)));

  // Builds the row of a text field. The name serves as the key into `fields`, as the property to
  // edit and as the id that labels the input, so the three must stay the same. `fixed` means that
  // the environment sets the value: the input is then locked, the override note takes the place of
  // the key warning, and no error is marked.
  const field = (name: 'account_id' | 'api_key' | 'base_url' | 'model', title: PlainKey, fixed: boolean) => (
    <SettingsRow
      id={`llm-${name}`}
      title={t(title)}
      description={
        fixed
          ? t('settings.llmp_env_override')
          : name === 'base_url' &&
            keyLeft &&
            !fields.api_key && <FieldWarning>{t('settings.llmp_key_again')}</FieldWarning>
      }
      below={
        name === 'model' && listing ? (
          <ModelNames
            listing={listing}
            chosen={fields.model}
            disabled={busy || fixed}
            onChoose={(model) => edit({ model })}
          />
        ) : undefined
      }
    >
      <RowInput
        secret={name === 'api_key'}
        aria-labelledby={`llm-${name}`}
        placeholder={
          name === 'api_key'
            ? t(hasKey && !keyLeft ? 'settings.llmp_key_stored' : 'settings.llmp_key_paste')
            : undefined
        }
        aria-invalid={(lacking && !fixed && isMissing(name)) || undefined}
        disabled={busy || fixed}
        value={fields[name]}
        onValueChange={(value) => edit({ [name]: value })}
      />
    </SettingsRow>
  );
  // Placed in one of two spots below: openly for a remote provider, or inside the optional
  // disclosure for a local one. The two conditions exclude each other, so its id occurs once.
  const key = field('api_key', 'settings.llmp_api_key', provider.key_from_env);

  // While an action runs all of these buttons are locked, but the spinner and `aria-busy` go to
  // the one whose action is running.
  const button = (action: ProviderAction, label: PlainKey, disabled = false) => (
    <Button
      variant={action === 'connect' ? 'default' : 'outline'}
      disabled={busy || disabled}
      aria-busy={running === action}
      onClick={() => void run(action)}
    >
      {running === action && <Spinner />}
      {t(label)}
    </Button>
  );

  // For the connect button `activation_blocked` wins whenever it is set, even as false; otherwise
  // the button is locked when the environment picks the active provider and this is not it. Model
  // listing counts as supported unless it is explicitly false.
  return (
    <>
      {(program || transport === 'sdk') && (
        <p className="px-4 py-3 text-xs text-muted-foreground">
          {t(program ? 'settings.llmp_cli_help' : 'settings.llmp_sdk_help')}
        </p>
      )}
      {needs_account && field('account_id', 'settings.llmp_account_id', provider.account_from_env)}
      {!program && !local && key}
      {!program && field('base_url', 'settings.llmp_base_url', provider.base_url_from_env)}
      {provider.supports_plain_http && (
        <SettingsRow
          id="llm-allow_plain_http"
          title={t('settings.llmp_plain_http')}
          description={t('settings.llmp_plain_http_desc')}
        >
          <Switch
            aria-labelledby="llm-allow_plain_http"
            disabled={busy}
            checked={fields.allow_plain_http}
            onCheckedChange={(allow_plain_http) => edit({ allow_plain_http })}
          />
        </SettingsRow>
      )}
      {field('model', 'settings.llmp_model', provider.model_from_env)}
      {!program && local && (
        <div className="px-4 py-2">
          <Disclosure label={t('settings.llmp_optional_key')} className="-mx-4">
            {key}
          </Disclosure>
        </div>
      )}
      {(active_from_env || activation_blocked) && (
        <p className="px-4 py-3 text-xs text-muted-foreground">{t('settings.llmp_active_env_pin')}</p>
      )}
      <div className="flex min-h-14 flex-wrap items-center gap-2 px-4 py-3">
        {button('connect', 'settings.llmp_connect', activation_blocked ?? (active_from_env && !active))}
        {button('test', 'settings.llmp_test')}
        {provider.supports_model_listing !== false && button('models', 'settings.llmp_fetch_models')}
        {button('save', 'settings.llmp_save')}
        <ProviderOutcome {...form.outcome} busy={busy} program={program} inUse={active || active_from_env} />
      </div>
    </>
  );
}
