/*
 * Draws a switch and its name as one row, where the owner holds the checked state and `help`
 * appears only as the title on hovering.
 */
import { Switch } from '#page/components/ui/switch.tsx';

interface ProductionSwitchProps {
  label: string;
  /** What it does, where the name alone doesn't tell. */
  help?: string;
  checked: boolean;
  disabled: boolean;
  onChange: (checked: boolean) => void;
}

export const ProductionSwitch = ({ label, help, checked, disabled, onChange }: ProductionSwitchProps) => (
  <label className="flex items-center gap-4" title={help}>
    <span className="min-w-0 flex-1 font-medium">{label}</span>
    <Switch aria-label={label} checked={checked} disabled={disabled} onCheckedChange={onChange} />
  </label>
);
