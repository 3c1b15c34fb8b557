/*
 * Lets the user set the spoken language and the number of speakers before a source is transcribed.
 * Both values live in the dub session: they are read with `useDubFields` and written back with
 * `setDubProduction`, so nothing is kept here. In both fields `undefined` means that nothing was
 * fixed, and the controls turn it into "Auto" or an empty field.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Check } from 'lucide-react';
import { useId } from 'react';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setDubProduction } from '#page/lib/dubbing/session-settings.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';
import { LANG_CODES } from '#page/lib/languages/language-codes.ts';
import { DubFieldRow } from '../sidebar/field-row.tsx';
import { MissingPart } from '../sidebar/missing-part.tsx';

/**
 * Stands in the picker for no language. It is looked up among the labels like any other choice,
 * finds no code there, and so stores `undefined`.
 */
const AUTO = 'Auto';
const LANGUAGES = [AUTO, ...LANG_CODES.map(({ label }) => label)];
/**
 * Bounds the number field and also the check on what is typed; the two must agree.
 */
const MOST_SPEAKERS = 20;

interface RecognitionSettingsProps {
  disabled: boolean;
  /** Whether speakers can be told apart; unknown while the models aren't listed. */
  diarisationReady: boolean | undefined;
}

/** What the recognition is told of the source before it listens. */
export function RecognitionSettings({ disabled, diarisationReady }: RecognitionSettingsProps) {
  const { t } = useTranslation();
  const { sourceLanguage, numSpeakers } = useDubFields('sourceLanguage', 'numSpeakers');
  const id = useId();
  // The session keeps the code, the picker deals in labels: this goes from code to label, and
  // `onValueChange` goes back.
  const chosen = LANG_CODES.find(({ code }) => code === sourceLanguage);
  const diarisation = t('engineSidebar.diarisation');
  const installed = joinFacts([diarisation, t('modelMaintenance.installed')]);
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-1">
      <DubFieldRow label={t('dub.source_language')}>
        <LanguagePicker
          ariaLabel={t('dub.source_language')}
          recentsScope="dub-source"
          value={chosen?.label ?? AUTO}
          options={LANGUAGES}
          disabled={disabled}
          onValueChange={(label) =>
            setDubProduction({ sourceLanguage: LANG_CODES.find((language) => language.label === label)?.code })
          }
        />
      </DubFieldRow>
      <DubFieldRow label={t('dub.num_speakers_label')} htmlFor={id} hint={t('dub.num_speakers_help')}>
        {diarisationReady && (
          <span role="img" aria-label={installed} title={installed} className="text-success">
            <Check aria-hidden />
          </span>
        )}
        <Input
          id={id}
          type="number"
          min={1}
          max={MOST_SPEAKERS}
          step={1}
          placeholder={t('dub.num_speakers_auto')}
          title={t('dub.num_speakers_help')}
          aria-describedby={`${id}-help`}
          className="field-sizing-content w-auto max-w-1/2 min-w-20 text-center tabular-nums"
          disabled={disabled}
          value={numSpeakers ?? ''}
          onValueChange={(text) => {
            // An empty field gives 0, which fails the check and clears the setting. "3" is stored
            // as 3, while "2.5" and "21" are stored as `undefined`, so that no count out of range
            // reaches the session.
            const count = Number(text);
            const valid = Number.isInteger(count) && count >= 1 && count <= MOST_SPEAKERS;
            setDubProduction({ numSpeakers: valid ? count : undefined });
          }}
        />
        <span id={`${id}-help`} hidden>
          {t('dub.num_speakers_help')}
        </span>
      </DubFieldRow>
      {diarisationReady === false && <MissingPart name={diarisation} page="/settings/models/diarisation" />}
    </div>
  );
}
