/*
 * Gives settings a common shape, with the name above the control. `SelectSetting` fills `Setting`
 * with a searchable select, while `NumberSetting` builds on `Field`. Values belong to the caller;
 * the only state here is the draft of a number being typed.
 */
import { useState, type ReactNode } from 'react';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { SearchableSelect, type SelectOption } from '#page/components/ui/searchable-select.tsx';

/** A control that names itself, below its name. */
export function Setting({ label, children }: { label: string; children: ReactNode }) {
  // The visible name is hidden from screen readers because the control carries it too and it would
  // be read twice. A control put in here therefore needs a label of its own.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] content-start gap-1.5">
      <span aria-hidden className="font-medium">
        {label}
      </span>
      {children}
    </div>
  );
}

export const SettingNote = ({ children }: { children: ReactNode }) => (
  <p className="text-xs text-muted-foreground">{children}</p>
);

interface SelectSettingProps<Option extends SelectOption> {
  label: string;
  value: string;
  options: readonly Option[];
  placeholder?: string;
  renderLabel?: (option: Option) => string;
  onChange: (value: string) => void;
}

export const SelectSetting = <Option extends SelectOption>({ label, ...props }: SelectSettingProps<Option>) => (
  <Setting label={label}>
    <SearchableSelect ariaLabel={label} menuPortal buttonClassName="text-sm" {...props} />
  </Setting>
);

interface NumberSettingProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step: number;
  onChange: (value: number) => void;
}

/** Takes effect with every figure typed, and shows what came of it once it is left. */
export function NumberSetting({ label, value, min, max, step, onChange }: NumberSettingProps) {
  // Null while nobody is typing, when `value` is shown. Without the draft, clamping would rewrite
  // the text between two keystrokes.
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <Field>
      <FieldLabel>{label}</FieldLabel>
      <Input
        type="number"
        min={min}
        max={max}
        step={step}
        className="tabular-nums"
        value={typed ?? String(value)}
        onValueChange={(text) => {
          setTyped(text);
          const next = Number(text);
          // Blank text is skipped because `Number('')` is 0. With a range of 0.5 to 2, typing "15"
          // passes on 1 and then 2, while the field reads "15" until it is left.
          if (text.trim() && Number.isFinite(next)) onChange(Math.min(max, Math.max(min, next)));
        }}
        onBlur={() => setTyped(null)}
      />
    </Field>
  );
}
