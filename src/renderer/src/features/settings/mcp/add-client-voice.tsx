/*
 * Renders the form that ties an outside client's id to a label and a voice. The three fields share
 * one state object, which starts from whatever preparedClient() hands over, laid over blank
 * values. Submitting trims the texts, turns a blank label and the default voice into null, and
 * passes the result to saveClientVoice through useOneAction, whose busy flag locks the fields and
 * whose failure shows above the row.
 */
import { useEffect, useState, type FormEvent } from 'react';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { CodeInput } from '#page/components/ui/code-input.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { VoiceSelect, type VoiceOption } from '#page/components/voices/voice-select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { preparedClient, prepareClient } from '#page/lib/prepared-client.ts';
import { LONGEST_CLIENT_ID } from '#shared/wire/client-voices.ts';
import { saveClientVoice } from './client-voices.ts';

/** No voice has this id. */
export const DEFAULT_VOICE = '__default__';
/**
 * Serves both as the base under a prepared client and as the state after a save. Spreading null or
 * undefined over it adds nothing, so the inputs still get strings.
 */
const NOTHING = { id: '', label: '', voice: DEFAULT_VOICE };

interface AddClientVoiceProps {
  /** The default one first. */
  voices: readonly VoiceOption[];
  /** The saved ones aren't known yet. */
  awaitsVoices: boolean;
}

/**
 * awaitsVoices locks the voice picker but not the submit button, so a client can be added with the
 * voice already selected while the profiles load.
 */
export function AddClientVoice({ voices, awaitsVoices }: AddClientVoiceProps) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState(() => ({ ...NOTHING, ...preparedClient() }));
  // Effects run after the first render, so the state initializer has read preparedClient() before
  // this call passes null.
  useEffect(() => prepareClient(null), []);
  const { run, busy: saving, failure, dismiss } = useOneAction();
  const id = typed.id.trim();

  function save(event: FormEvent) {
    event.preventDefault();
    // An id of nothing but spaces trims to '' and is dropped here, whatever way the submit event
    // came about.
    if (!id) return;
    void run(async () => {
      // An id " abc " with a blank label and the default voice goes out as client_id "abc", label
      // null, profile_id null.
      await saveClientVoice({
        client_id: id,
        label: typed.label.trim() || null,
        profile_id: typed.voice === DEFAULT_VOICE ? null : typed.voice,
      });
      // Reached only when the save went through; after a rejection the typed values stay for
      // another try.
      setTyped(NOTHING);
    });
  }

  return (
    <>
      {failure && <SettingsActionError asRow title={failure.reason} onDismiss={dismiss} />}
      <SettingsRow
        id="sharing-mcp-add"
        title={t('settings.mcp_add_title')}
        className="min-h-0 pb-2"
        below={
          <form className="flex flex-wrap items-end gap-2" onSubmit={save}>
            <label className="grid min-w-0 flex-[1_1_10rem] gap-1 text-xs text-muted-foreground">
              {t('settings.mcp_client_id')}
              <CodeInput
                className="h-9 text-foreground"
                maxLength={LONGEST_CLIENT_ID}
                placeholder={t('settings.mcp_client_id_placeholder')}
                disabled={saving}
                value={typed.id}
                onValueChange={(text) => setTyped({ ...typed, id: text })}
              />
            </label>
            <label className="grid min-w-0 flex-[1_1_10rem] gap-1 text-xs text-muted-foreground">
              {t('settings.mcp_label')}
              <Input
                className="h-9 text-foreground"
                placeholder={t('settings.mcp_label_placeholder')}
                disabled={saving}
                value={typed.label}
                onValueChange={(text) => setTyped({ ...typed, label: text })}
              />
            </label>
            <div className="grid min-w-0 flex-[1_1_11rem] gap-1 text-xs text-muted-foreground">
              <span aria-hidden>{t('settings.mcp_voice_profile')}</span>
              <VoiceSelect
                ariaLabel={t('settings.mcp_voice_profile')}
                disabled={saving || awaitsVoices}
                options={voices}
                value={typed.voice}
                onChange={(voice) => setTyped({ ...typed, voice })}
              />
            </div>
            <Button type="submit" variant="outline" className="h-9" disabled={!id || saving} aria-busy={saving}>
              {saving && <Spinner />}
              {t('settings.mcp_add')}
            </Button>
          </form>
        }
      />
    </>
  );
}
