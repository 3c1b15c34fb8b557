/*
 * Lets the user choose the main language of a dub, add and remove further ones, and set a dialect
 * for the main one. What is shown is derived on each render from the session's `target`,
 * `multiTargets` and `dialect`; choices are written back to the session, and the new fields bring
 * the new picture. A language that the engine can't reach may still be chosen and is named in a
 * warning.
 */
import { languageEntry, languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinList } from '#page/i18n/joined.ts';
import { useId } from 'react';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { FieldWarning } from '#page/components/settings/field-warning.tsx';
import { Chip } from '#page/components/ui/chip.tsx';
import { Select, SelectContent, SelectItems, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { dialectLabel, dialectOptionsFor } from '#page/lib/dubbing/languages.ts';
import { setDubTranslationOptions } from '#page/lib/dubbing/session-settings.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';
import { translationTargetCode } from '#page/lib/languages/language-codes.ts';
import { languageSupported } from '#page/lib/languages/language-support.ts';
import { hasVariantChoices } from '#page/lib/languages/language-variants.ts';
import { DubFieldRow } from '../sidebar/field-row.tsx';
import { addTarget, chooseTarget, furtherTargets, MAIN_CHOICES, removeTarget, shownTarget } from './targets.ts';

interface TargetLanguagesProps {
  locked: boolean;
  /** What translates, by name. */
  engine: string;
  /** Codes of the languages into which it can; undefined restricts nothing. */
  reach: readonly string[] | undefined;
}

/**
 * The languages of the dub: the one that the lines show, and those that are made in the same run. Each may be any, since
 * its translation can be pasted or written.
 */
export function TargetLanguages({ locked, engine, reach }: TargetLanguagesProps) {
  const { t, i18n } = useTranslation();
  // Names follow the language of the interface, not that of the dub.
  const named = (language: string) => languageLabel(language, i18n.language);
  const targets = useDubFields('target', 'multiTargets', 'dialect');
  // An entry with the main language's code is left out of `chosen`, so it gets no chip and isn't
  // named twice in the warning.
  const { chosen, addable } = furtherTargets(targets);
  // The main language comes first, then the further ones in their stored order. If the engine
  // lacks one of three, the warning names that one; if it lacks none, the list is empty and the
  // warning stays away.
  const beyond = [targets.target, ...chosen.map(({ lang }) => lang)].filter((lang) => !languageSupported(lang, reach));
  return (
    <>
      <div className="flex flex-wrap gap-2 [&_[data-picker]]:w-full">
        <div className="max-w-full min-w-0 flex-auto">
          <LanguagePicker
            ariaLabel={t('dub.target_language')}
            recentsScope="dub-target"
            value={shownTarget(targets)}
            options={MAIN_CHOICES}
            disabled={locked}
            onValueChange={chooseTarget}
          />
        </div>
        {addable.length > 0 && (
          <div className="shrink-0">
            <LanguagePicker
              ariaLabel={t('dub.manage_languages')}
              recentsScope="dub"
              value={t('dub.add_language')}
              options={addable}
              disabled={locked}
              onValueChange={addTarget}
            />
          </div>
        )}
      </div>
      {chosen.length > 0 && (
        <ul aria-label={t('dub.manage_languages')} className="flex flex-wrap gap-1.5">
          {chosen.map(({ lang, code }) => (
            <li key={code} className="max-w-full">
              <Chip
                className="max-w-full"
                removeLabel={t('common.named', { action: t('common.delete'), name: named(lang) })}
                disabled={locked}
                onRemove={() => removeTarget(code)}
              >
                {languageEntry(lang, i18n.language)}
              </Chip>
            </li>
          ))}
        </ul>
      )}
      {beyond.length > 0 && (
        <FieldWarning>{t('dub.translator_lacks', { engine, languages: joinList(beyond.map(named)) })}</FieldWarning>
      )}
      <Dialect target={targets.target} dialect={targets.dialect} locked={locked} />
    </>
  );
}

/** Stands for no dialect in particular. */
const DEFAULT_DIALECT = '__default__';

interface DialectProps {
  target: string;
  dialect: string | undefined;
  locked: boolean;
}

/**
 * Offers the dialects of the main language and writes the choice to the session. The whole row is
 * absent when there is nothing to choose from.
 */
function Dialect({ target, dialect, locked }: DialectProps) {
  const { t, i18n } = useTranslation();
  const id = useId();
  const code = translationTargetCode(target);
  // A language with variant choices gets no options here, because its variant is already picked
  // together with the language in the main picker. A target without a code gets none either.
  const options = code && !hasVariantChoices(code) ? dialectOptionsFor(code) : [];
  if (options.length === 0) return null;
  // The entry for no dialect is put first. Its value is a marker for use within the select; in the
  // session the same choice is undefined.
  const items = [
    { value: DEFAULT_DIALECT, label: t('dub.dialect_default') },
    ...options.map((value) => ({ value, label: dialectLabel(value, i18n.language) })),
  ];
  // A stored dialect that isn't among the options is shown as the default, and showing it so
  // doesn't change the session. On a choice, both the marker and an empty value are turned into
  // undefined, which keeps the marker out of the session.
  return (
    <DubFieldRow label={t('dub.dialect_label')} htmlFor={id} hint={t('dub.dialect_title')}>
      <Select
        items={items}
        value={dialect && options.includes(dialect) ? dialect : DEFAULT_DIALECT}
        disabled={locked}
        onValueChange={(next) =>
          setDubTranslationOptions({ dialect: next && next !== DEFAULT_DIALECT ? next : undefined })
        }
      >
        <SelectTrigger id={id} className="font-medium">
          <SelectValue />
        </SelectTrigger>
        <SelectContent align="end">
          <SelectItems items={items} />
        </SelectContent>
      </Select>
    </DubFieldRow>
  );
}
