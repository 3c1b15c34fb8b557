/*
 * Draws the form for a transcription server of the user's own: address, model, key and a test.
 * useAsrServerForm holds the typed values, the requests and their outcome, while the component
 * derives from them what is locked and which hints appear. Saving and testing share one `running`,
 * so either of them disables both buttons. The list of engines is read apart from the form, only
 * to learn whether the server could be chosen but isn't in use.
 */
import { Mic, Plug } from 'lucide-react';
import { FieldWarning } from '#page/components/settings/field-warning.tsx';
import { SavedNote } from '#page/components/settings/saved-note.tsx';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { RowInput } from '#page/components/settings/row-input.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { OUTSIDE_ASR_ENGINE, transcriptionModel } from '#shared/utils/models-and-engines.ts';
import { isOtherServer } from '#shared/utils/other-server.ts';
import { describeTest } from './asr-server.ts';
import { useAsrServerForm } from './use-asr-server-form.ts';

/** Its name among the engines, while another one does the work. */
function useIdleServer(): string | undefined {
  const { data } = useEngines();
  // With no state for the family the defaults leave an empty list, so the search below finds
  // nothing instead of throwing.
  const { active, backends = [] } = engineFamilyState(data, 'asr') ?? {};
  const server = backends.find(({ id }) => id === OUTSIDE_ASR_ENGINE);
  // Gives no name when the server isn't listed, isn't available or is already active.
  return server?.available && active !== server.id ? server.display_name : undefined;
}

/** A server of the user's choice that writes recordings down in place of a model on this machine. */
export function AsrOpenAiCompatSettings() {
  const { t } = useTranslation();
  const form = useAsrServerForm();
  // `server` is what the backend last gave, while form.baseUrl and form.model are what is typed.
  // The test's outcome is described with the model of `server`, since the test runs on saved
  // settings.
  const { server, running, result } = form;
  // The first row names it unless the last test failed. No result at all also passes that check,
  // so an untested server still gets the hint.
  const idle = useIdleServer();
  const busy = running !== null;
  // A save clears the edits when it succeeds, so anything typed meanwhile would be lost; during
  // the first read the fields show only the empty defaults. The buttons need no check for reading:
  // nothing is dirty then and the address is empty, which disables both.
  const locked = busy || form.reading;
  // The stored key goes with the saved address. When isOtherServer tells the typed address apart
  // from it, the key has to be entered again, and the warning under the address stays until
  // something is typed as the key.
  const keyLeft = server.has_key && isOtherServer(server.base_url, form.baseUrl);
  // Chooses between the dots and the request to paste a key. The dots are only a placeholder: the
  // field's value stays empty, so they don't make the form dirty.
  const keyKnown = server.has_key && !keyLeft;
  return (
    <SettingsSection title={t('settings.asr_compat_title')} icon={<Mic />}>
      <SettingsRow
        id="asr-openai-compat-overview"
        title={t('settings.asr_compat_desc')}
        description={
          idle && result?.ok !== false
            ? t('settings.asr_compat_choose', { name: idle })
            : t('settings.asr_compat_url_hint')
        }
      >
        {form.reading && <Spinner className="text-icon-muted" />}
      </SettingsRow>
      {form.error && (
        <SettingsActionError asRow title={t('modelSettings.failed')} detail={form.error} onDismiss={form.clearError} />
      )}
      <SettingsRow
        id="asr-openai-compat-url"
        title={t('settings.llmp_base_url')}
        description={keyLeft && !form.apiKey && <FieldWarning>{t('settings.llmp_key_again')}</FieldWarning>}
      >
        <RowInput
          aria-labelledby="asr-openai-compat-url"
          placeholder="http://localhost:8000/v1"
          disabled={locked}
          value={form.baseUrl}
          onValueChange={(baseUrl) => form.edit({ baseUrl })}
        />
      </SettingsRow>
      <SettingsRow id="asr-openai-compat-model" title={t('settings.llmp_model')}>
        <RowInput
          aria-labelledby="asr-openai-compat-model"
          placeholder={transcriptionModel('')}
          disabled={locked}
          value={form.model}
          onValueChange={(model) => form.edit({ model })}
        />
      </SettingsRow>
      <SettingsRow
        id="asr-openai-compat-key"
        title={t('settings.llmp_api_key')}
        description={t(keyKnown ? 'settings.llmp_key_stored' : 'settings.llmp_key_paste')}
      >
        <SavedNote>{form.saved && t('settings.asr_compat_saved')}</SavedNote>
        <RowInput
          secret
          aria-labelledby="asr-openai-compat-key"
          placeholder={keyKnown ? '••••••••' : t('settings.llmp_key_paste')}
          disabled={locked}
          value={form.apiKey}
          onValueChange={(apiKey) => form.edit({ apiKey })}
        />
        <Button variant="outline" disabled={!form.dirty || busy} onClick={() => void form.save()}>
          {running === 'save' && <Spinner />}
          {t(running === 'save' ? 'common.saving' : 'common.save')}
        </Button>
      </SettingsRow>
      <SettingsRow
        id="asr-openai-compat-test"
        title={t('settings.llmp_test')}
        description={t('settings.asr_compat_test_hint')}
      >
        {result && (
          <output
            title={result.detail}
            className={cn('max-w-72 text-end text-xs', result.ok ? 'text-success' : 'text-destructive-foreground')}
          >
            {describeTest(t, result, transcriptionModel(server.model))}
          </output>
        )}
        <Button variant="outline" disabled={busy || !form.baseUrl.trim()} onClick={() => void form.test()}>
          {running === 'test' ? <Spinner /> : <Plug aria-hidden />}
          {t(running === 'test' ? 'common.loading' : 'settings.llmp_test')}
        </Button>
      </SettingsRow>
    </SettingsSection>
  );
}
