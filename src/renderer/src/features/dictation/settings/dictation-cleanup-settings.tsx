/*
 * Shows one switch, for spoken punctuation, whose value lives in the backend's refinement setting.
 * The hook supplies the value and the change call, and `busy` holds the switch. A read error
 * replaces the row with a retry, whereas a `failure` is told above the row and leaves it in place.
 */
import { Eraser } from 'lucide-react';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain } from '#page/lib/api/backend-setting.ts';
import { useRefinement } from './refinement.ts';

/**
 * Names both the row and the switch's aria-labelledby. If the two differed, the switch would lose
 * its accessible name.
 */
const PUNCTUATION = 'dictation-spoken-punctuation';

/** What is done to dictated text without a language model. */
export function DictationCleanupSettings() {
  const { t } = useTranslation();
  const setting = useRefinement();
  // `data` is undefined until the setting is known; the switch then stands at off but is disabled.
  const { state: data, error, busy, failure } = setting;
  return (
    <SettingsSection title={t('dictation.cleanup_title')} icon={<Eraser />}>
      {error ? (
        <SettingsRetry onRetry={() => readAgain(setting)} />
      ) : (
        <>
          {failure && (
            <Callout asRow tone="error" title={t('common.error')}>
              {failure.reason}
            </Callout>
          )}
          <SettingsRow
            id={PUNCTUATION}
            title={t('dictation.spoken_punctuation')}
            description={t('dictation.spoken_punctuation_desc')}
          >
            <Switch
              aria-labelledby={PUNCTUATION}
              checked={data?.spoken_punctuation ?? false}
              disabled={!data || busy}
              onCheckedChange={(on) => void setting.change({ spoken_punctuation: on })}
            />
          </SettingsRow>
        </>
      )}
    </SettingsSection>
  );
}
