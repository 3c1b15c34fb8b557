/*
 * Draws the settings of a conversion as rows in a bordered list. Nothing is held here: the values
 * come from `state`, and a change goes up through `onChange`. The rows for language and length
 * leave the tree while the delivery is kept, but their values stay in the state and are there
 * again once the rows return.
 */
import type { ReactNode } from 'react';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { CONVERT_SOURCE_LANGUAGES } from './convert-languages.ts';
import type { ConversionState } from './conversion-state.ts';

interface ConversionOptionsProps {
  state: ConversionState;
  isVideo: boolean;
  busy: boolean;
  /**
   * Tying `value` to `Name` lets the compiler refuse, say, a boolean for `language`.
   */
  onChange: <Name extends 'keepDelivery' | 'language' | 'match'>(name: Name, value: ConversionState[Name]) => void;
}

/** Keeps how something was said, or has the words spoken anew. */
export function ConversionOptions({ state, isVideo, busy, onChange }: ConversionOptionsProps) {
  const { t } = useTranslation();
  // A film counts as keeping its delivery whatever the switch was last set to, and the stored
  // choice isn't overwritten. With `keepDelivery` false, a film shows the switch on and locked,
  // and a sound file chosen after it shows the switch off again.
  const keepsDelivery = isVideo || state.keepDelivery;
  return (
    <div className="@container/settings divide-y border-y">
      <Option
        id="convert-delivery"
        title={t('convert.keep_delivery')}
        hint={t(isVideo ? 'convert.video_hint' : 'convert.keep_delivery_hint')}
      >
        <Switch
          aria-labelledby="convert-delivery"
          checked={keepsDelivery}
          disabled={busy || isVideo}
          onCheckedChange={(checked) => onChange('keepDelivery', checked)}
        />
      </Option>
      {!keepsDelivery && (
        <>
          <Option id="convert-language" title={t('convert.source_language')}>
            <LanguagePicker
              ariaLabel={t('convert.source_language')}
              value={state.language}
              supportedOptions={CONVERT_SOURCE_LANGUAGES}
              recentsScope="convert-source-language"
              disabled={busy}
              onValueChange={(name) => onChange('language', name)}
            />
          </Option>
          <Option id="convert-length" title={t('convert.match_duration')} hint={t('convert.match_duration_hint')}>
            <Switch
              aria-labelledby="convert-length"
              checked={state.match}
              onCheckedChange={(checked) => onChange('match', checked)}
            />
          </Option>
        </>
      )}
    </div>
  );
}

/**
 * The switches name the same `id` in their `aria-labelledby`, so the two strings have to be
 * changed together.
 */
const Option = ({ id, title, hint, children }: { id: string; title: string; hint?: string; children: ReactNode }) => (
  <SettingsRow id={id} title={title} description={hint} className="px-0">
    {children}
  </SettingsRow>
);
