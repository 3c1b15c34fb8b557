/*
 * Edits the title, voice, language and file format of a document. The draft stays with the owner:
 * each control sends a patch with its own field through `onChange` and shows the new value once
 * the draft comes back. One patch is sent without anybody's doing, when there is a single voice to
 * choose from.
 */
import { useEffect, useEffectEvent, useId } from 'react';
import { EngineLanguagePicker } from '#page/components/languages/engine-language-picker.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { SearchableVoiceList } from '#page/components/voices/voice-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { canonicalLanguage } from '#page/lib/languages/language-variants.ts';
import { LANGUAGES } from '#page/lib/languages/spoken-languages.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { DraftPanelProps } from './panel-props.ts';

/**
 * Gives the order of the buttons and the values that are accepted from them. A new entry also
 * needs a text under `audiobook.format_` and its name.
 */
const FORMATS = ['m4b', 'mp3'] as const;

/** A language that was chosen once stays in the list, also when nobody speaks it any more. */
export const outputLanguageOptions = (current: string): readonly string[] =>
  !current || LANGUAGES.includes(canonicalLanguage(current)) ? LANGUAGES : [...LANGUAGES, current];

interface SettingsBoxProps extends DraftPanelProps {
  mode: ProjectMode;
  profiles: readonly VoiceProfile[];
}

/** What every story and every book needs: a title, a voice, a language and a kind of file. */
export function TitleAndVoice({ mode, draft, profiles, disabled, onChange }: SettingsBoxProps) {
  const { t } = useTranslation();
  // Ties the section to its visible heading, so screen readers announce it by that name.
  const voiceLabel = useId();
  // There is nothing to choose. What was made without it would count as older than its text.
  const isOnlyChoice = profiles.length === 1 && draft.voice === null && !draft.output && !disabled;
  // An effect event sees the latest `onChange` and `profiles` without being a dependency, so a new
  // callback from the owner doesn't run the effect again. The `!` holds because `isOnlyChoice`
  // requires exactly one profile.
  const takeOnlyVoice = useEffectEvent(() => onChange({ voice: profiles[0]!.id }));
  // Once the patch has set the voice, `isOnlyChoice` turns false and the effect rests. On a
  // disabled page it waits until the page is free again.
  useEffect(() => {
    if (isOnlyChoice) takeOnlyVoice();
  }, [isOnlyChoice]);
  // In a story each line may have a voice of its own.
  const isMissing = mode === 'audiobook' && profiles.length > 0 && !profiles.some(({ id }) => id === draft.voice);
  // The two hints on voices exclude each other: `isMissing` needs at least one profile, and the
  // other text appears when there are none. A voice that was chosen but is no longer in the list
  // counts as missing, just like null.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-4">
      <Field>
        <FieldLabel className="px-2">{t('audiobook.meta_title')}</FieldLabel>
        <Input
          dir="auto"
          className="px-2 text-base font-semibold text-page-start"
          value={draft.title}
          placeholder={t(mode === 'stories' ? 'stories.untitled' : 'audiobook.untitled')}
          disabled={disabled}
          onValueChange={(title) => onChange({ title })}
        />
      </Field>
      <section aria-labelledby={voiceLabel} className="grid grid-cols-[minmax(0,1fr)] gap-1.5">
        <div className="flex flex-wrap items-baseline justify-between gap-x-2 px-2">
          <h3 id={voiceLabel}>{t('stories.voiceLabel')}</h3>
          {isMissing && <p className="text-xs text-muted-foreground">{t('cloneFlow.choose_voice')}</p>}
        </div>
        {profiles.length === 0 ? (
          <p className="px-2 text-muted-foreground">{t('stories.noProfiles')}</p>
        ) : (
          <SearchableVoiceList
            label={t('stories.voiceLabel')}
            voices={profiles.map(({ id, name, image_url }) => ({ id, name, imageUrl: image_url }))}
            value={draft.voice}
            disabled={disabled}
            onSelect={(voice) => onChange({ voice })}
          />
        )}
      </section>
    </div>
  );
}

/**
 * Needs neither the mode nor the profiles, so the plain panel props are enough for stories and
 * audiobooks alike.
 */
export function LanguageAndFormat({ draft, disabled, onChange }: DraftPanelProps) {
  const { t } = useTranslation();
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2 px-2">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3>{t('clone.language')}</h3>
        <EngineLanguagePicker
          value={draft.language}
          options={outputLanguageOptions(draft.language)}
          disabled={disabled}
          onValueChange={(language) => onChange({ language })}
        />
      </div>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3>{t('audiobook.format')}</h3>
        <ToggleGroup
          aria-label={t('audiobook.format')}
          variant="outline"
          size="sm"
          spacing={0}
          disabled={disabled}
          value={[draft.format]}
          onValueChange={([chosen]) => {
            // Pressing the chosen format again empties the group's value, so `chosen` is
            // undefined, nothing is found and the format stays as it was. With `mp3` chosen, the
            // search returns `mp3` typed as one of `FORMATS`, which the draft requires, and not as
            // a plain string.
            const format = FORMATS.find((one) => one === chosen);
            if (format) onChange({ format });
          }}
        >
          {FORMATS.map((format) => (
            <ToggleGroupItem key={format} value={format}>
              {t(`audiobook.format_${format}`)}
            </ToggleGroupItem>
          ))}
        </ToggleGroup>
      </div>
    </div>
  );
}
