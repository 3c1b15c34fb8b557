/*
 * Shows the switches for the optional steps of a translation, built from one table. A row that
 * needs a language model appears for the engine with that id, while the others show even with no
 * engine chosen. No state is held here: each switch reads its value from the session's fields and
 * writes it back under the same name.
 */
import { SwitchRow } from '#page/components/ui/switch-row.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setDubTranslationOptions } from '#page/lib/dubbing/session-settings.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';
import type { TranslationEngine } from '#shared/wire/engines.ts';

/**
 * `field` is both the option that is read and the key that is written. A new row must also be
 * named in the useDubFields call below, or `options[field]` has nothing to show. The literal types
 * from `as const` let that lookup and the label keys be checked.
 */
const SWITCHES = [
  { field: 'autoGlossary', label: 'dub.auto_glossary_label', help: 'dub.auto_glossary_title', needsModel: true },
  { field: 'reflectPass', label: 'dub.reflect_label', help: 'dub.reflect_title', needsModel: true },
  { field: 'condenseSuggest', label: 'dub.condense_label', help: 'dub.condense_title', needsModel: false },
] as const;

/** The engine that translates with a language model. */
const WITH_MODEL = 'openai';

interface DubTranslationTogglesProps {
  locked: boolean;
  provider: TranslationEngine | undefined;
}

export function DubTranslationToggles({ locked, provider }: DubTranslationTogglesProps) {
  const { t } = useTranslation();
  const options = useDubFields('autoGlossary', 'reflectPass', 'condenseSuggest');
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-1">
      {SWITCHES.filter(({ needsModel }) => !needsModel || provider?.id === WITH_MODEL).map(({ field, label, help }) => (
        <SwitchRow
          key={field}
          label={t(label)}
          help={t(help)}
          checked={options[field]}
          disabled={locked}
          onChange={(checked) => setDubTranslationOptions({ [field]: checked })}
        />
      ))}
    </div>
  );
}
