/*
 * Lets somebody choose how a text is split and, for sentences, how many characters a line may
 * have. The choice and the limit belong to the parent. The number being typed stays here as raw
 * text until the field is left or Enter is pressed, and then goes up clamped.
 */
import { useId, useState } from 'react';
import { Input } from '#page/components/ui/input.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { SPLIT_MODES, type SplitMode } from '#page/lib/longform/story-import.ts';

/**
 * Spread into the number field as its min and max too, so the field and clampChars share one
 * range.
 */
const LIMITS = { min: 40, max: 2000 };

/**
 * Number gives 0 for an empty text and NaN for what is no number, and both fall back to the
 * minimum. So '' gives 40, '7' gives 40, '500' stays 500 and '9000' gives 2000.
 */
export const clampChars = (raw: string): number =>
  Math.min(LIMITS.max, Math.max(LIMITS.min, Number(raw) || LIMITS.min));

interface SplitPresetPickerProps {
  preset: SplitMode;
  onPreset: (mode: SplitMode) => void;
  charLimit: number;
  onCharLimit: (characters: number) => void;
  disabled: boolean;
}

/** What becomes a line when a text is split. */
export function SplitPresetPicker({ preset, onPreset, charLimit, onCharLimit, disabled }: SplitPresetPickerProps) {
  const { t } = useTranslation();
  const id = useId();
  // Null while nobody is editing, and the field then shows charLimit. Clamping at each key press
  // would turn the first digit of 120 into 40.
  const [typed, setTyped] = useState<string | null>(null);
  const commit = () => {
    // After Enter has committed, leaving the field finds null here and doesn't report again.
    if (typed === null) return;
    onCharLimit(clampChars(typed));
    setTyped(null);
  };
  return (
    <div className="ms-auto flex flex-wrap items-center gap-2">
      <span className="text-muted-foreground">{t('stories.splitMode')}</span>
      <Select
        items={SPLIT_MODES.map((mode) => ({ value: mode, label: t(`stories.split_${mode}`) }))}
        value={preset}
        disabled={disabled}
        onValueChange={(mode) => mode && onPreset(mode)}
      >
        <SelectTrigger aria-label={t('stories.splitMode')} className="border-transparent bg-transparent font-medium">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          {SPLIT_MODES.map((mode) => (
            <SelectItem key={mode} value={mode}>
              {t(`stories.split_${mode}`)}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
      {preset === 'sentences' && (
        <>
          <label htmlFor={id} className="text-muted-foreground">
            {t('stories.maxChars')}
          </label>
          <Input
            id={id}
            type="number"
            {...LIMITS}
            step={10}
            className="w-20"
            disabled={disabled}
            value={typed ?? charLimit}
            onValueChange={setTyped}
            onBlur={commit}
            onKeyDown={({ key }) => key === 'Enter' && commit()}
          />
        </>
      )}
    </div>
  );
}
