/*
 * Draws the settings that belong to the kind of a step. `WorkflowInputs` hands the same `step` and
 * `onChange` to one component per kind, which shows what the step holds and passes on the fields
 * it edits. Defaults are shown without being written: a speak step without a speed displays the
 * usual one, and the document stays as it is until somebody changes it.
 */
import { useMemo } from 'react';
import { VoiceSelector } from '#page/components/voices/voice-selector.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { translationEngineReady, useTranslationEngines } from '#page/lib/engines/translation-engines.ts';
import { languageOptions } from '#page/lib/languages/language-options.ts';
import { LANGUAGES } from '#page/lib/languages/spoken-languages.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { StepChange } from '../../document/edit.ts';
import { CONDITION_MATCHES, PEAK_DB, SPEED, type ConditionMatch, type WorkflowStep } from '../../document/workflow.ts';
import { Clips } from './clips.tsx';
import { Scripts } from './scripts.tsx';
import { NumberSetting, SelectSetting, Setting, SettingNote } from './setting.tsx';

export interface StepSettingsProps {
  step: WorkflowStep;
  /**
   * A change is either an object with the new fields or, as in `Clips` and `Scripts`, a function
   * that derives them from the current step. The function is needed where the new value builds on
   * the old one.
   */
  onChange: (change: StepChange) => void;
}

const AUTO = 'Auto';
/**
 * For translation, where both languages have to be definite ones.
 */
const NAMED_LANGUAGES = LANGUAGES.filter((name) => name !== AUTO);
const LONGEST_PHRASE = 200;

const PROVIDERS = [
  { value: 'argos', label: 'Argos' },
  { value: 'nllb', label: 'NLLB-200' },
] as const;

/** In the words of the page. */
function useLanguages(names: readonly string[]) {
  const { t, i18n } = useTranslation();
  // The memo holds only while `names` is the same array. Both callers pass a constant of a module;
  // a list built during render would make new options each time.
  return useMemo(() => languageOptions(names, i18n.language, t('clone.auto')), [names, t, i18n.language]);
}

/** What each kind of step does its work by. */
export function WorkflowInputs(props: StepSettingsProps) {
  switch (props.step.kind) {
    case 'start':
      return <Scripts {...props} />;
    case 'audio':
      return <Clips {...props} />;
    case 'speak':
      return <Speech {...props} />;
    case 'convert':
      return <Voice {...props} />;
    case 'transcribe':
      return <DetectedLanguage />;
    case 'translate':
      return <Translation {...props} />;
    case 'normalize':
      return <Peak {...props} />;
    case 'condition':
      return <Condition {...props} />;
    // Kinds such as `call` and `end` come here. The phone field of a call is drawn by the
    // inspector itself.
    default:
      return null;
  }
}

/**
 * Serves `convert` by itself and `speak` as a part of `Speech`, so a change here shows in both.
 */
function Voice({ step, onChange }: StepSettingsProps) {
  const { t } = useTranslation();
  const { data: profiles = [] } = useProfiles();
  const label = t('convert.target_voice');
  return (
    <Setting label={label}>
      <VoiceSelector
        ariaLabel={label}
        value={step.voiceId ?? ''}
        profiles={profiles}
        gallery={false}
        engineDefault={false}
        placeholder={t('convert.pick_voice')}
        menuPortal
        buttonClassName="text-sm"
        onChange={(voiceId) => onChange({ voiceId })}
      />
    </Setting>
  );
}

function Speech({ step, onChange }: StepSettingsProps) {
  const { t } = useTranslation();
  // Contains `AUTO`, unlike the lists for translation. `||` below turns an empty language into it
  // as well as an unset one.
  const languages = useLanguages(LANGUAGES);
  return (
    <>
      <Voice step={step} onChange={onChange} />
      <div className="grid grid-cols-[minmax(0,1fr)_6rem] gap-3">
        <SelectSetting
          label={t('clone.language')}
          value={step.language || AUTO}
          options={languages}
          onChange={(language) => onChange({ language })}
        />
        <NumberSetting
          label={t('clone.speed')}
          value={step.speed ?? SPEED.usual}
          min={SPEED.min}
          max={SPEED.max}
          step={0.05}
          onChange={(speed) => onChange({ speed })}
        />
      </div>
      <SettingNote>{t('workflowRun.normalized')}</SettingNote>
    </>
  );
}

/**
 * There is nothing to choose for this kind, so the language appears as a term with its value and
 * not as a control.
 */
function DetectedLanguage() {
  const { t } = useTranslation();
  return (
    <dl className="grid gap-1.5">
      <dt className="font-medium">{t('clone.language')}</dt>
      <dd className="text-muted-foreground">{t('clone.auto')}</dd>
    </dl>
  );
}

function Translation({ step, onChange }: StepSettingsProps) {
  const { t } = useTranslation();
  const languages = useLanguages(NAMED_LANGUAGES);
  const { data } = useTranslationEngines();
  // An unset provider counts as `argos` for display; the step itself gets one only when somebody
  // chooses.
  const { provider = 'argos' } = step;
  // Empty while the engines load, which hides the select for the time being. The current provider
  // stays in the list below even when it isn't ready, so the select can show it: with only `nllb`
  // ready and `argos` set, both are offered; with only `argos` ready and set, just that one.
  const ready = PROVIDERS.filter(({ value }) =>
    data?.engines.some((engine) => engine.id === value && translationEngineReady(engine)),
  );
  // A backend that has neither of them translates with what it has.
  const offered = ready.length > 0 ? PROVIDERS.filter((one) => ready.includes(one) || one.value === provider) : [];
  // The select gives back a plain string, so anything but `nllb` is taken as `argos` to fit the
  // type. A target language of `AUTO` is shown as not chosen, since the options don't contain it.
  return (
    <>
      <SelectSetting
        label={t('workflowRun.source_language')}
        value={step.sourceLanguage ?? ''}
        options={languages}
        placeholder={t('workflows.choose_language')}
        onChange={(sourceLanguage) => onChange({ sourceLanguage })}
      />
      {offered.length > 0 && (
        <SelectSetting
          label={t('twilioIntegration.engine')}
          value={provider}
          options={offered}
          onChange={(next) => onChange({ provider: next === 'nllb' ? 'nllb' : 'argos' })}
        />
      )}
      <SettingNote>{t('workflowRun.local_translation')}</SettingNote>
      <SelectSetting
        label={t('clone.language')}
        value={step.language === AUTO ? '' : (step.language ?? '')}
        options={languages}
        placeholder={t('workflows.choose_language')}
        onChange={(language) => onChange({ language })}
      />
    </>
  );
}

/**
 * Falls back to the same `PEAK_DB.usual` as `stepSummary`, so the field and the card name the same
 * level for a step without a target.
 */
function Peak({ step, onChange }: StepSettingsProps) {
  const { t } = useTranslation();
  return (
    <NumberSetting
      label={t('workflowRun.peak')}
      value={step.targetDb ?? PEAK_DB.usual}
      min={PEAK_DB.min}
      max={PEAK_DB.max}
      step={1}
      onChange={(targetDb) => onChange({ targetDb })}
    />
  );
}

/**
 * The phrase is kept in `step.text`, the field that holds the typed script of a start step. An
 * unset match reads as `contains` here and in `stepSummary`, and the two have to agree. The cast
 * to `ConditionMatch` holds because the options come from `CONDITION_MATCHES`.
 */
function Condition({ step, onChange }: StepSettingsProps) {
  const { t } = useTranslation();
  return (
    <>
      <Field>
        <FieldLabel>{t('workflows.condition_phrase')}</FieldLabel>
        <Input dir="auto" maxLength={LONGEST_PHRASE} value={step.text} onValueChange={(text) => onChange({ text })} />
      </Field>
      <SelectSetting
        label={t('workflows.condition_match')}
        value={step.match ?? 'contains'}
        options={CONDITION_MATCHES}
        renderLabel={(match) => t(`workflows.match_${match}`)}
        onChange={(match) => onChange({ match: match as ConditionMatch })}
      />
      <SettingNote>{t('workflows.condition_hint')}</SettingNote>
    </>
  );
}
