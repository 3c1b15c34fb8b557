/*
 * Puts together the general page of the settings: the interface language, the review mode and the
 * terminal command. The review mode is read from and written to a shared module, so its row keeps
 * no state of its own. Two of the rows are conditional: one depends on the pages that exist, the
 * other decides for itself whether to show.
 */
import { ClipboardCheck, Settings2 } from 'lucide-react';
import { InterfaceLanguageSelect } from '#page/components/languages/interface-language-select.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { setReviewMode, useReviewMode, type ReviewMode } from '#page/lib/review-mode.ts';
import { TerminalCommandSettings } from './terminal-command-settings.tsx';

/**
 * The order of the buttons. Each value also ends a translation key: 'on' is labelled by
 * settings.review_mode_on.
 */
const REVIEW_MODES: readonly ReviewMode[] = ['on', 'off'];

/** Whether dubbing stops after each of its steps for a look. */
function ReviewModeRow() {
  // The toggle group works with arrays, though just one mode can hold. Pressing the active button
  // may yield an empty array; mode is then undefined and nothing is set, so the choice cannot be
  // cleared.
  const { t } = useTranslation();
  const reviewMode = useReviewMode();
  return (
    <SettingsRow id="review-mode-label" title={t('settings.review_mode')} description={t('settings.review_mode_desc')}>
      <ToggleGroup
        aria-labelledby="review-mode-label"
        value={[reviewMode]}
        onValueChange={([mode]) => mode && setReviewMode(mode as ReviewMode)}
      >
        {REVIEW_MODES.map((mode) => (
          <ToggleGroupItem key={mode} value={mode}>
            {mode === 'on' && <ClipboardCheck aria-hidden />}
            {t(`settings.review_mode_${mode}`)}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
    </SettingsRow>
  );
}

export function GeneralSettings() {
  const { t } = useTranslation();
  // Review mode concerns dubbing, so its row appears only where the dubbing page exists.
  const { hasPage } = usePages();
  return (
    <SettingsSection title={t('preferences.general')} icon={<Settings2 />}>
      <SettingsRow id="language-label" title={t('settings.language')} description={t('settings.language_desc')}>
        <InterfaceLanguageSelect labelledBy="language-label" />
      </SettingsRow>
      {hasPage('/dub') && <ReviewModeRow />}
      <TerminalCommandSettings />
    </SettingsSection>
  );
}
