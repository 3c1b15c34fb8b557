/*
 * Draws the appearance section, in which each control shows a stored preference and writes a
 * change straight back, with no save step. Theme, appearance and workspace preferences come from
 * three separate hooks, and no copy is held here. The two palette pickers write to the same theme
 * preferences as the mode buttons, so choosing a palette also moves the pressed mode.
 */
import { Monitor, Moon, Palette, Sun } from 'lucide-react';
import { ScaleChoice } from '#page/components/settings/scale-choice.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { useAppearance } from '#page/lib/theme/appearance.ts';
import type { ThemeMode } from '#page/lib/theme/preferences.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import { PalettePicker } from './palette-picker.tsx';

/**
 * The order here is the order of the buttons. The literal types are kept so that each mode forms a
 * known translation key, such as themeAppearance.dark, while satisfies still checks it against
 * ThemeMode.
 */
const MODES = [
  { mode: 'light', icon: Sun },
  { mode: 'dark', icon: Moon },
  { mode: 'system', icon: Monitor },
] as const satisfies { mode: ThemeMode; icon: unknown }[];

export function AppearanceSettings() {
  const { t } = useTranslation();
  const { mode, setTheme } = useTheme();
  const { font, glass, update } = useAppearance();
  // Stored the other way round from how the switch reads: a stored false shows the switch on, and
  // turning it off stores true.
  const { autoCollapseSidebar } = useWorkspace();
  // The toggle groups take and report arrays, though one value is meant to be pressed. An empty
  // array leaves next undefined and nothing is written, so pressing the current mode again can't
  // leave the theme without one. The font handler also narrows its value: system stays system, and
  // whatever else is reported becomes inter.
  return (
    <SettingsSection title={t('preferences.appearance')} icon={<Palette />}>
      <SettingsRow id="theme-label" title={t('preferences.theme')}>
        <ToggleGroup
          aria-labelledby="theme-label"
          value={[mode]}
          onValueChange={([next]) => next && setTheme(next as ThemeMode)}
        >
          {MODES.map(({ mode: value, icon: Icon }) => (
            <ToggleGroupItem key={value} value={value}>
              <Icon aria-hidden />
              {t(`themeAppearance.${value}`)}
            </ToggleGroupItem>
          ))}
        </ToggleGroup>
      </SettingsRow>
      <SettingsRow id="glass-label" title={t('themeAppearance.glass')}>
        <Switch aria-labelledby="glass-label" checked={glass} onCheckedChange={(on) => update({ glass: on })} />
      </SettingsRow>
      <SettingsRow
        id="sidebar-expanded-label"
        title={t('preferences.sidebar_expanded')}
        description={t('preferences.sidebar_expanded_hint')}
      >
        <Switch
          aria-labelledby="sidebar-expanded-label"
          checked={!autoCollapseSidebar}
          onCheckedChange={(on) => setWorkspace({ autoCollapseSidebar: !on })}
        />
      </SettingsRow>
      <PalettePicker appearance="light" />
      <PalettePicker appearance="dark" />
      <SettingsRow id="font-label" title={t('preferences.font')}>
        <ToggleGroup
          aria-labelledby="font-label"
          value={[font]}
          onValueChange={([next]) => next && update({ font: next === 'system' ? 'system' : 'inter' })}
        >
          <ToggleGroupItem value="inter" className="font-['Inter_Variable',sans-serif]">
            Inter
          </ToggleGroupItem>
          <ToggleGroupItem value="system" className="font-[system-ui]">
            {t('preferences.audio_tools_origin_system')}
          </ToggleGroupItem>
        </ToggleGroup>
      </SettingsRow>
      <SettingsRow id="scale-label" title={t('preferences.ui_scale')}>
        <ScaleChoice labelledBy="scale-label" />
      </SettingsRow>
    </SettingsSection>
  );
}
