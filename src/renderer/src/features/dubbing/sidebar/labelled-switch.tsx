/*
 * Lays out a switch with its label and an optional line of help, and leaves the state to the
 * caller.
 */
import { useId } from 'react';
import { Switch } from '#page/components/ui/switch.tsx';
import { DubHint } from './dub-hint.tsx';

interface LabelledSwitchProps {
  label: string;
  help?: string;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

/** Something that is on or off. */
export function LabelledSwitch({ label, help, checked, disabled, onChange }: LabelledSwitchProps) {
  // One id serves both links: the label points to the switch, and the switch to the help by the
  // same id with "-help", only if there is help.
  const id = useId();
  return (
    <div className="flex min-h-8 items-center gap-3">
      <div className="min-w-0 flex-1">
        <label htmlFor={id} className="block">
          {label}
        </label>
        {help && <DubHint id={`${id}-help`}>{help}</DubHint>}
      </div>
      <Switch
        id={id}
        aria-describedby={help && `${id}-help`}
        checked={checked}
        disabled={disabled}
        onCheckedChange={onChange}
      />
    </div>
  );
}
