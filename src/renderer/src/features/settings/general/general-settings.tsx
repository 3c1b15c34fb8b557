import { ClipboardCheck, Languages, Settings2 } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { toast } from '#page/lib/toast.ts';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { setAppLanguage, tr, translatedLanguageItems, useTranslation } from '#page/i18n/index.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { setReviewMode, useReviewMode, type ReviewMode } from '#page/lib/review-mode.ts';
import { TerminalCommandSettings } from './terminal-command-settings.tsx';

const REVIEW_MODES: readonly ReviewMode[] = ['on', 'off'];

async function chooseLanguage(code: string): Promise<void> {
  if ((await setAppLanguage(code)) === false) toast.error(tr('common.error'));
}

/** Whether dubbing stops after each of its steps for a look. */
function ReviewModeRow() {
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
  const { t, i18n } = useTranslation();
  const { hasPage } = usePages();
  const languages = translatedLanguageItems();
  return (
    <SettingsSection title={t('preferences.general')} icon={<Settings2 />}>
      <SettingsRow id="language-label" title={t('settings.language')} description={t('settings.language_desc')}>
        <Select
          items={languages}
          value={i18n.resolvedLanguage ?? i18n.language}
          onValueChange={(code) => {
            if (code) void chooseLanguage(code);
          }}
        >
          <SelectTrigger aria-labelledby="language-label">
            <Languages aria-hidden />
            <SelectValue />
          </SelectTrigger>
          <SelectContent align="end">
            {languages.map(({ value, label }) => (
              <SelectItem key={value} value={value} lang={value}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </SettingsRow>
      {hasPage('/dub') && <ReviewModeRow />}
      <TerminalCommandSettings />
    </SettingsSection>
  );
}
