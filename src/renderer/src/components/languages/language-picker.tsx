/*
 * Combines a list of spoken languages with what the speaking model supports, and hands the result
 * to LanguageMenu. Names become options, those that languageSupported turns down are disabled, and
 * the current value is matched to the list by its canonical form. With a modelLabel, the footer
 * also tells what becomes of a chosen dialect. Value and onValueChange fall back to the clone
 * setting separately, so a caller with its own state has to pass both.
 */
import { Languages, TriangleAlert } from 'lucide-react';
import { useMemo } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { setCloneSetting, useCloneSetting } from '#page/lib/clone-settings.ts';
import { languageOptions, type LanguageOption } from '#page/lib/languages/language-options.ts';
import { languageSupported } from '#page/lib/languages/language-support.ts';
import {
  canonicalLanguage,
  dialectOutcome,
  languageDialect,
  languageTagName,
} from '#page/lib/languages/language-variants.ts';
import { LANGUAGES } from '#page/lib/languages/spoken-languages.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { LanguageFlag } from './language-flag.tsx';
import { LanguageMenu } from './language-menu.tsx';

/**
 * Also asked of hasPage, so that the link appears only where this page exists.
 */
const MODELS = '/settings/models/tts';

interface LanguagePickerProps {
  /** Without it the picker shows and changes the language of the next take. */
  value?: string | undefined;
  onValueChange?: ((name: string) => void) | undefined;
  /**
   * A new array on each render would build all options anew; the default is one constant list.
   */
  options?: readonly string[];
  /** The engine's languages, by name or code; absent: it isn't known to lack any. */
  supportedOptions?: readonly string[] | undefined;
  disabled?: boolean;
  className?: string;
  ariaLabel?: string | undefined;
  /** The model that will speak; naming it makes the picker tell what the model does with the choice. */
  modelLabel?: string | undefined;
  /**
   * Any state but 'known' is added to the heading in words. It disables nothing by itself;
   * supportedOptions decides that.
   */
  capabilityState?: 'known' | 'loading' | 'error' | 'unknown' | undefined;
  /**
   * Part of the storage key, so 'tts' and the default 'language' keep separate recent choices.
   */
  recentsScope?: string;
  renderedDialects?: readonly string[] | undefined;
}

/**
 * An option without a code has no flag and gets a neutral icon. Plain 'zh' is looked up as
 * 'cmn-Hans'; other codes are passed on unchanged.
 */
function OptionIcon({ code }: { code: string }) {
  if (!code) return <Languages className="text-icon-muted" />;
  return <LanguageFlag code={code === 'zh' ? 'cmn-Hans' : code} />;
}

function OptionContent({ label, native, code }: LanguageOption) {
  // The native name gets its own line only if it adds something: “Deutsch” below “German”, but
  // nothing when the two differ only in case.
  const differs = native !== '' && native.toLowerCase() !== label.toLowerCase();
  return (
    <>
      <OptionIcon code={code} />
      <span className="min-w-0 flex-1">
        <span title={label} className="block truncate leading-4">
          {label}
        </span>
        {differs && (
          <span lang={code} className="block truncate text-xs leading-3.5 text-muted-foreground">
            <bdi>{native}</bdi>
          </span>
        )}
      </span>
      <span aria-hidden className="font-mono text-xs text-muted-foreground uppercase">
        {code}
      </span>
    </>
  );
}

/** The one control for choosing a spoken language. */
export function LanguagePicker({
  value,
  onValueChange,
  options: names = LANGUAGES,
  supportedOptions,
  disabled = false,
  className,
  ariaLabel,
  modelLabel,
  capabilityState,
  recentsScope = 'language',
  renderedDialects,
}: LanguagePickerProps) {
  const { t, i18n } = useTranslation();
  const { hasPage } = usePages();
  // Read even when a value is given, because a hook can't be called conditionally.
  const taken = useCloneSetting('language');
  const raw = value ?? taken;
  const canonical = canonicalLanguage(raw);
  // The canonical name counts only if the list offers it. Otherwise the raw value stays, and the
  // button shows it as text instead of going blank.
  const shown = names.includes(canonical) ? canonical : raw;
  const locale = i18n.language;
  const auto = t('languagePicker.auto');
  // Memoized because the open panel ranks and lays out its rows again whenever it gets a new
  // array.
  const options = useMemo(
    () =>
      languageOptions(names, locale, auto).map((option) => ({
        ...option,
        disabled: !languageSupported(option.value, supportedOptions),
      })),
    [names, locale, auto, supportedOptions],
  );
  // True only for a listed option that is disabled; a value missing from the list brings no
  // warning.
  const invalid = options.some((option) => option.value === shown && option.disabled);

  const dialect = languageDialect(shown);
  // Without a model to name there is nothing to tell about the dialect, so the outcome isn't
  // worked out.
  const outcome = modelLabel ? dialectOutcome(dialect, renderedDialects) : undefined;
  let note = '';
  if (modelLabel && dialect && outcome === 'voice') {
    // The part before the first hyphen stands for the language: 'de-AT' gives 'de', which is then
    // named in the interface language.
    const language = languageTagName(dialect.split('-', 1)[0] ?? dialect, locale);
    note = t('languagePicker.dialectFollowsVoice', { model: modelLabel, language });
  } else if (modelLabel && typeof outcome === 'object') {
    const variant = languageTagName(outcome.used, locale);
    note = t('languagePicker.dialectUsed', { model: modelLabel, variant });
  }

  // The model's name heads the list if it is known, since the options are then marked by what that
  // model can do.
  const heading = modelLabel ?? t('clone.language');
  // For 'loading' this is a dot and the translation of languagePicker.loading; for 'known' or no
  // state it is empty.
  const state = capabilityState && capabilityState !== 'known' ? ` · ${t(`languagePicker.${capabilityState}`)}` : '';

  return (
    <LanguageMenu
      value={shown}
      options={options}
      onChange={onValueChange ?? ((name) => setCloneSetting('language', name))}
      ariaLabel={ariaLabel ?? t('clone.language')}
      disabled={disabled}
      buttonClassName={className}
      unavailableLabel={
        modelLabel ? t('languagePicker.unsupportedBy', { model: modelLabel }) : t('languagePicker.unavailable')
      }
      recentsKey={`ondrelle.language-recents.${recentsScope}.v1`}
      renderOption={(option) => <OptionContent {...option} />}
      renderValue={(option) => (
        <>
          {invalid ? <TriangleAlert className="text-warning" /> : <OptionIcon code={option?.code ?? ''} />}
          <span className="max-w-40 truncate">{option?.label ?? shown}</span>
        </>
      )}
      header={
        <span title={heading}>
          {heading}
          {state}
        </span>
      }
      footer={
        modelLabel && (
          <>
            {note && <output className="mb-1 block">{note}</output>}
            <span className="flex items-center gap-3">
              <span className="flex-1">
                {invalid ? t('languagePicker.chooseSupported') : t('languagePicker.modelLanguages')}
              </span>
              {hasPage(MODELS) && (
                <PageLink to={MODELS} className="font-medium text-primary-ink underline-offset-3 hover:underline">
                  {t('languagePicker.changeModel')}
                </PageLink>
              )}
            </span>
          </>
        )
      }
    />
  );
}
