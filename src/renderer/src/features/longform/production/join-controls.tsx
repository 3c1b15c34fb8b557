/*
 * Sets the pauses between lines and between paragraphs, and whether edges are trimmed. It keeps no
 * state: each control reads the overrides and hands back a copy with one field replaced, so
 * overrides that aren't shown here survive an edit.
 */
import { SwitchRow } from '#page/components/ui/switch-row.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { LongformOverrides } from '#page/lib/longform/draft.ts';
import { SliderField } from '#page/speech/composer/slider-field.tsx';

/**
 * Field, label key and longest pause in milliseconds. `as const` keeps the field names literal, so
 * they can index the overrides.
 */
const GAPS = [
  ['lineGapMs', 'audiobook.line_gap', 2000],
  ['paragraphGapMs', 'audiobook.paragraph_gap', 3000],
] as const;

export interface OverridesProps {
  value: LongformOverrides;
  disabled: boolean;
  onChange: (overrides: LongformOverrides) => void;
}

/** What stands between two stretches of speech. */
export function JoinControls({ value, disabled, onChange }: OverridesProps) {
  const { t, i18n } = useTranslation();
  // Writes the number with its unit in the page's language: 250 reads as '250 ms' in English.
  const milliseconds = new Intl.NumberFormat(i18n.language, { style: 'unit', unit: 'millisecond' });
  return (
    <>
      <p className="text-muted-foreground">{t('audiobook.joins_help')}</p>
      {GAPS.map(([field, label, longest]) => (
        <SliderField
          key={field}
          label={t(label)}
          value={value[field] ?? 0}
          shown={milliseconds.format(value[field] ?? 0)}
          min={0}
          max={longest}
          step={50}
          disabled={disabled}
          onChange={(gap) => onChange({ ...value, [field]: gap })}
        />
      ))}
      <SwitchRow
        label={t('audiobook.trim_edges')}
        help={t('audiobook.trim_edges_help')}
        checked={value.trimEdges ?? false}
        disabled={disabled}
        onChange={(trimEdges) => onChange({ ...value, trimEdges })}
      />
    </>
  );
}
