/*
 * Shows the switches for the language model's work on dictated text, with a link to the model
 * settings and a note when the last refinement failed. All of it reads one shared backend setting,
 * and each switch sends only its own flag through `change`. A read error hides the switches but
 * keeps the link and offers a retry.
 */
import { Sparkles } from 'lucide-react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain } from '#page/lib/api/backend-setting.ts';
import { flags, refineFailureNoteKey, useRefinement } from './refinement.ts';

/** What a language model does to dictated text. */
export function RefinementSettings() {
  const { t } = useTranslation();
  const setting = useRefinement();
  const { state: data, error, busy, failure } = setting;
  // With no data, no status or a successful one this is undefined and no note appears. A 'timeout'
  // gets its own text, every other failure the general one.
  const note = refineFailureNoteKey(data?.last_refine_status);
  return (
    <SettingsSection title={t('settings.llmskills_dictation_refinement_name')} icon={<Sparkles />}>
      {error && <SettingsRetry onRetry={() => readAgain(setting)} />}
      {failure && (
        <Callout asRow tone="error" title={t('common.error')}>
          {failure.reason}
        </Callout>
      )}
      {note && <SettingsNote announced>{t(note)}</SettingsNote>}
      <SettingsRow
        id="refine-model"
        title={t('settings.llm_providers')}
        description={data?.llm_ready === false && t('settings.llmskills_needs_setup')}
        to="/settings/models/llm"
      />
      {!error &&
        flags.map((flag) => {
          const id = `refine-${flag}`;
          // `auto` governs the rest: while it is off, the other flags are disabled but still show
          // their stored values, so turning it on again brings them back as they were.
          const isMaster = flag === 'auto';
          return (
            <SettingsRow
              key={flag}
              id={id}
              title={t(isMaster ? 'settings.llmskills_dictation_refinement_name' : `dictation.flag_${flag}`)}
              description={isMaster && t('settings.llmskills_dictation_refinement_desc')}
            >
              <Switch
                aria-labelledby={id}
                checked={data?.[flag] ?? false}
                disabled={!data || busy || (!isMaster && !data.auto)}
                onCheckedChange={(on) => void setting.change({ [flag]: on })}
              />
            </SettingsRow>
          );
        })}
    </SettingsSection>
  );
}
