/*
 * Lays out an optional icon, a label with optional help and a switch in one row; the caller holds
 * the state and gets each change through `onChange`.
 */
import type { LucideIcon } from 'lucide-react';
import { useId } from 'react';
import { Switch } from './switch.tsx';

interface SwitchRowProps {
  label: string;
  icon?: LucideIcon;
  /** What it does, where the name alone doesn't tell. */
  help?: string;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

/** Something that is on or off, with its name before it. */
export function SwitchRow({ label, icon: Icon, help, checked, disabled, onChange }: SwitchRowProps) {
  // Ties the label to the switch, so a click on the name toggles it, and the help text to its
  // description. Being unique to each row, it lets many rows share a page.
  const id = useId();
  return (
    <div className="flex min-h-8 items-center gap-3">
      {Icon && <Icon aria-hidden className="text-icon-muted" />}
      <div className="min-w-0 flex-1">
        <label htmlFor={id} className="block">
          {label}
        </label>
        {help && (
          <p id={`${id}-help`} className="text-xs text-pretty text-muted-foreground">
            {help}
          </p>
        )}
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
