/*
 * Puts a switch into a settings row, with the row's title naming it through `id`; the switch shows
 * `checked`, and a press only reports the wanted state.
 */
import type { ReactNode } from 'react';
import { SettingsRow } from './settings-row.tsx';
import { Switch } from '../ui/switch.tsx';

interface SwitchRowProps {
  id: string;
  title: string;
  description?: ReactNode;
  /**
   * Undefined is drawn as off.
   */
  checked: boolean | undefined;
  disabled: boolean;
  onChange: (enabled: boolean) => unknown;
}

export const SwitchRow = ({ id, title, description, checked = false, disabled, onChange }: SwitchRowProps) => (
  <SettingsRow id={id} title={title} description={description}>
    <Switch
      aria-labelledby={id}
      checked={checked}
      disabled={disabled}
      onCheckedChange={(next) => void onChange(next)}
    />
  </SettingsRow>
);
