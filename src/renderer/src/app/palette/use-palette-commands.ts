import { Ban, History, Keyboard, Moon, Settings, Sparkles, Sun, Users, type LucideIcon } from 'lucide-react';
import { useGenerateClone } from '#page/speech/generation/generation-provider.tsx';
import { openTake } from '#page/speech/takes/take-memory.ts';
import { useSettingsSections } from '#page/features/settings/sections.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { formatRelative } from '#page/lib/format/relative-time.ts';
import { displayTitle } from '#page/lib/format/titles.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { useHistory } from '#page/lib/takes/history.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { selectCloneProfile } from '#page/lib/voices/reference-clip.ts';
import { workspaces } from '../workspaces.ts';
import type { Searchable } from './match.ts';
import { recentTakes, takeLength } from './recent-takes.ts';
import { shownKey } from './shown-key.ts';

export interface PaletteCommand extends Searchable {
  group: string;
  icon: LucideIcon;
  detail?: string;
  shortcut?: string;
  run: () => unknown;
}

/** Everything the palette offers, in its order. Settings come last, and only once something is looked for. */
export function usePaletteCommands(openCheatsheet: () => void): {
  commands: PaletteCommand[];
  settings: PaletteCommand[];
} {
  const { t, i18n } = useTranslation();
  const { navigate: goTo } = usePages();
  const { theme, setTheme } = useTheme();
  const { canGenerate, isGenerating, generate, cancel } = useGenerateClone();
  const { data: voices = [] } = useProfiles();
  const { data: history = [] } = useHistory();

  const places = workspaces.map(({ path, title, label, icon, prepare, keywords = [] }) => ({
    id: path.slice(1),
    label: t(title),
    keywords: [t(label), ...keywords],
    icon,
    run: () => {
      prepare?.();
      return goTo(path);
    },
  }));
  const dark = theme === 'dark';
  const actions = [
    {
      id: 'theme',
      label: t(dark ? 'app.switch_to_light' : 'app.switch_to_dark'),
      keywords: [t('preferences.theme'), 'theme', 'dark', 'light', 'mode'],
      icon: dark ? Sun : Moon,
      run: () => setTheme(dark ? 'light' : 'dark'),
    },
    {
      id: 'shortcuts',
      label: t('keyboard.title'),
      keywords: ['shortcuts', 'keyboard'],
      icon: Keyboard,
      shortcut: '?',
      run: openCheatsheet,
    },
    {
      id: 'settings',
      label: t('nav.settings'),
      keywords: ['settings', 'preferences'],
      icon: Settings,
      shortcut: `${shownKey('Mod')} ,`,
      run: () => goTo('/settings'),
    },
    {
      id: 'takes',
      label: t('clone.history_title'),
      keywords: ['history', 'takes'],
      icon: History,
      run: () => {
        setWorkspace({ libraryOpen: true, libraryTab: 'takes' });
        return goTo('/clone');
      },
    },
  ];
  const making = [
    ...(canGenerate
      ? [
          {
            id: 'generate',
            label: t('clone.synthesize'),
            icon: Sparkles,
            shortcut: `${shownKey('Mod')} ${shownKey('Enter')}`,
            run: generate,
          },
        ]
      : []),
    ...(isGenerating ? [{ id: 'cancel', label: t('clone.cancel_generation'), icon: Ban, run: cancel }] : []),
  ];
  // Designed voices are chosen where they are designed.
  const saved = voices
    .filter(({ kind }) => kind === 'clone')
    .map((voice) => ({
      id: `voice-${voice.id}`,
      label: voice.name,
      icon: Users,
      run: () => {
        if (isGenerating) return undefined;
        selectCloneProfile(voice);
        return goTo('/clone');
      },
    }));
  const takes = recentTakes(history).map((take) => ({
    id: `take-${take.id}`,
    label: displayTitle(take.text),
    detail: [formatRelative(take.created_at, i18n.language), takeLength(take.duration_seconds)]
      .filter(Boolean)
      .join(' · '),
    icon: History,
    run: () => {
      openTake(take);
      return goTo('/clone');
    },
  }));
  const settings = useSettingsSections().flatMap(({ to, label, icon, fields = [] }) => [
    { id: `settings-${label}`, label: t(label), icon, run: () => goTo(to) },
    ...fields.map(({ name, aliases = [], literals = [] }) => ({
      id: `settings-${name}`,
      label: t(name),
      keywords: [t(label), ...aliases.map((key) => t(key)), ...literals],
      icon,
      run: () => goTo(to),
    })),
  ]);

  const inGroup = (group: string, rows: Omit<PaletteCommand, 'group'>[]) => rows.map((row) => ({ ...row, group }));
  return {
    commands: [
      ...inGroup(t('nav.workspaces'), [...places, ...actions]),
      ...inGroup(t('nav.clone'), making),
      ...inGroup(t('nav.persona'), saved),
      ...inGroup(t('clone.history_title'), takes),
    ],
    settings: inGroup(t('nav.settings'), settings),
  };
}
