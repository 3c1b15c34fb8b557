import { useState } from 'react';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';

interface LineNumberProps {
  label: string;
  value: number | undefined;
  placeholder?: string;
  min: number;
  max: number;
  step: number;
  disabled: boolean;
  /** Gets only what lies within the limits, and undefined for an emptied field that may be empty. */
  onChange: (value: number | undefined) => void;
}

/** A number that takes effect as it is typed. What is no number yet stays in the field until it is left. */
export function LineNumber({ label, value, placeholder, min, max, step, disabled, onChange }: LineNumberProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const mayBeEmpty = placeholder !== undefined;

  function type(text: string) {
    setTyped(text);
    const number = text.trim() ? Number(text) : NaN;
    if (number >= min && number <= max) onChange(number);
    else if (mayBeEmpty && !text.trim()) onChange(undefined);
  }
  return (
    <Field className="w-17">
      <FieldLabel className="text-xs">{label}</FieldLabel>
      <Input
        type="number"
        min={min}
        max={max}
        step={step}
        placeholder={placeholder}
        disabled={disabled}
        value={typed ?? value ?? ''}
        onValueChange={type}
        onBlur={() => setTyped(null)}
      />
    </Field>
  );
}
