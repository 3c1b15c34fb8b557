/*
 * Shows a single settings row with a switch for echo cancellation, marked as experimental. The
 * value lives in the echo cancellation module: the switch reads it through a hook and writes each
 * change straight back, so there is no local copy and nothing to save.
 */
import { Volume2 } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setAecEnabled, useAecEnabled } from '#page/lib/audio/echo-cancellation.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

/** Whether one can dictate while the application plays something. */
export function AecSettings() {
  // The switch takes its accessible name from the id given to the row, so both strings have to
  // change together.
  const { t } = useTranslation();
  return (
    <SettingsSection title={t('dictation.aec_title')} icon={<Volume2 />}>
      <SettingsRow
        id="dictation-aec"
        title={t('dictation.aec_row_title')}
        description={joinSentences([t('dictation.aec_description'), t('dictation.aec_hint')])}
      >
        <Badge variant="outline">{t('dictation.aec_experimental')}</Badge>
        <Switch aria-labelledby="dictation-aec" checked={useAecEnabled()} onCheckedChange={setAecEnabled} />
      </SettingsRow>
    </SettingsSection>
  );
}
