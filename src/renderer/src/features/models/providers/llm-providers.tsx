/*
 * Shows which provider the language model uses, lets the person turn it off and opens the form of
 * one provider at a time. The catalogue query feeds all parts, and `providerInUse` decides for
 * both the status row and the list label, so the two can't disagree. Choosing from the list only
 * changes which provider is on show; nothing is saved by it here. Turning off goes through
 * `selectEngine` and then a refresh, which brings the new state back to the page.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Brain } from 'lucide-react';
import { useState } from 'react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { FailureNote } from '#page/components/settings/failure-note.tsx';
import { rowFieldWidth } from '#page/components/settings/row-input.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { SearchableSelect } from '#page/components/ui/searchable-select.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { selectEngine } from '#page/lib/engines/select-engine.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { useLlmProviderCatalogue } from '#page/lib/llm/providers.ts';
import type { LlmProvider, LlmProviderCatalogue } from '#shared/wire/language-models.ts';
import { ProviderForm } from './provider-form.tsx';
import { refreshLanguageModel } from './provider-requests.ts';

/** The provider that works now; none while the language model is off. */
const providerInUse = ({ providers, active, engine_active }: LlmProviderCatalogue) =>
  engine_active === 'openai-compat' ? providers.find(({ id, configured }) => id === active && configured) : undefined;

/** Where the language model comes from, and whether it is on. */
export function LlmProviders() {
  const { t } = useTranslation();
  const { data: catalogue, isError, refetch } = useLlmProviderCatalogue();
  // Null means that nothing has been chosen by hand, and the view then follows the active provider
  // of the catalogue.
  const [chosen, setChosen] = useState<string | null>(null);
  const providers = catalogue?.providers ?? [];
  // The chosen provider comes first, or the active one if none is chosen, then the first local
  // one, then the first of all. With nothing chosen and an active id that is not in the list, a
  // local provider is shown. An empty list gives undefined, and the list, the notes and the form
  // are left out.
  const shown =
    providers.find(({ id }) => id === (chosen ?? catalogue?.active)) ??
    providers.find(({ local }) => local) ??
    providers[0];
  const inUse = catalogue && providerInUse(catalogue);

  // The key on `ProviderForm` mounts a new form for each provider, so that local state from one
  // can't carry over to the next. Its `active` flag only compares ids and can be true while the
  // language model is off, unlike the badge in the list, which also needs the engine to be on.
  return (
    <SettingsSection title={t('settings.llm_providers')} icon={<Brain />}>
      <p className="px-4 py-3 text-xs text-muted-foreground">{t('settings.llmp_desc')}</p>
      {catalogue && <Connection catalogue={catalogue} />}
      {!catalogue &&
        (isError ? <SettingsRetry onRetry={refetch} /> : <SettingsRowsSkeleton label={t('common.loading')} rows={3} />)}
      {shown && (
        <>
          <SettingsRow
            id="llm-provider"
            title={t('settings.llmp_provider')}
            description={t('settings.llmp_provider_hint')}
          >
            <div className={rowFieldWidth}>
              <SearchableSelect
                ariaLabel={t('settings.llmp_provider')}
                menuPortal
                value={shown.id}
                onChange={setChosen}
                options={providers.map(({ id, display_name }) => ({
                  value: id,
                  label: id === inUse?.id ? joinFacts([display_name, t('settings.llmp_active_badge')]) : display_name,
                }))}
              />
            </div>
          </SettingsRow>
          <About provider={shown} />
          <ProviderForm key={shown.id} provider={shown} active={shown.id === catalogue?.active} />
        </>
      )}
    </SettingsSection>
  );
}

function Connection({ catalogue }: { catalogue: LlmProviderCatalogue }) {
  const { t } = useTranslation();
  const { run, busy, failure } = useOneAction();
  // Undefined covers two cases alike: the engine is off, or the active provider is not configured.
  // Both show the setup hint and no button to turn it off.
  const provider = providerInUse(catalogue);
  // The order matters: a refresh before the engine has changed could read the old state again. If
  // the change is rejected, the refresh is skipped and the error goes to `run`.
  const turnOff = async () => {
    await selectEngine('llm', 'off');
    await refreshLanguageModel();
  };
  // The button is also disabled when `engine_from_env` is set, even though a provider is in use
  // and nothing is under way.
  return (
    <SettingsRow
      id="llm-connection-status"
      title={t('settings.llmp_status')}
      description={provider ? joinFacts([provider.display_name, provider.model]) : t('settings.llmp_setup_hint')}
    >
      <FailureNote failure={failure} title={t('settings.llmp_save_failed')} />
      <Badge variant={provider ? 'secondary' : 'warning'}>
        {provider && <i aria-hidden className="size-1.5 rounded-full bg-success" />}
        {t(provider ? 'settings.llmp_active_badge' : 'settings.llmskills_needs_setup')}
      </Badge>
      {provider && (
        <Button
          variant="outline"
          disabled={busy || catalogue.engine_from_env}
          aria-busy={busy}
          onClick={() => void run(turnOff)}
        >
          {busy && <Spinner />}
          {t('settings.llmp_disable')}
        </Button>
      )}
    </SettingsRow>
  );
}

function About({ provider: { notes, signup_url, local } }: { provider: LlmProvider }) {
  const { t } = useTranslation();
  // One of the two is enough for the row to appear; only a provider with neither notes nor a link
  // has none.
  if (!notes && !signup_url) return null;
  return (
    <SettingsRow id="llm-provider-about" title={t('settings.llmp_about')} description={notes}>
      <ExternalLink href={signup_url}>{t(local ? 'common.learn_more' : 'settings.llmp_get_key')}</ExternalLink>
    </SettingsRow>
  );
}
