/*
 * Draws a label above a bar of radio items for a few string values. It keeps no choice of its own:
 * `value` comes from the owner, and a pick goes back through `onChange`.
 */
import { useId, type ReactNode } from 'react';
import { RadioBar, RadioBarItem } from '#page/components/ui/radio-bar.tsx';

export interface Choice<Value> {
  value: Value;
  label: ReactNode;
  title?: string | undefined;
  disabled?: boolean;
}

interface ChoiceBarProps<Value> {
  label: string;
  hint?: string;
  /**
   * Null: none of the choices is selected.
   */
  value: Value | null;
  choices: readonly Choice<Value>[];
  disabled?: boolean;
  /** Their number or their words may need more than one line. */
  wraps?: boolean;
  /**
   * Not called with null: the bar's value type allows it, but it is dropped before it gets here.
   */
  onChange: (value: Value) => void;
}

/** One of a few, below what it is about. */
export function ChoiceBar<Value extends string>({
  label,
  hint,
  value,
  choices,
  disabled,
  wraps = false,
  onChange,
}: ChoiceBarProps<Value>) {
  // Ties the visible label to the radio group for screen readers, and differs between several bars
  // on one page.
  const id = useId();
  return (
    <div className="grid gap-1.5">
      <span id={id} title={hint} className="text-muted-foreground">
        {label}
      </span>
      <RadioBar<Value | null>
        aria-labelledby={id}
        variant={wraps ? 'plain' : 'segmented'}
        className={wraps ? 'flex-wrap gap-1.5' : 'h-auto w-full flex-wrap'}
        disabled={disabled}
        value={value}
        onValueChange={(next) => next !== null && onChange(next)}
      >
        {choices.map((choice) => (
          <RadioBarItem
            key={choice.value}
            value={choice.value}
            title={choice.title}
            disabled={choice.disabled}
            className={wraps ? 'h-7 border border-input px-2.5 text-sm' : 'h-6.5 min-w-fit flex-1'}
          >
            {choice.label}
          </RadioBarItem>
        ))}
      </RadioBar>
    </div>
  );
}
