/*
 * Builds the palette's commands from the workspaces, a few studio-wide actions and the settings.
 * Settings pages and their fields are turned into commands first; the models page is then taken
 * out of them and placed among the workspaces. What the workspaces bring is merged in by group,
 * while the remaining settings are returned separately, so that the caller can hold them back
 * until there is a query.
 */
import { Keyboard, Moon, Settings, Sun } from 'lucide-react';
import { type PlainKey, useTranslation } from '#page/i18n/index.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { PaletteCommand } from '#page/lib/palette-command.ts';
import { showPalette } from '#page/lib/palette-state.ts';
import { shortcuts, shownKeys } from '#page/lib/shortcuts.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import { sectionsOf } from '../settings/page-sections.ts';
import { useSettingsFields, useSettingsPages } from '../settings/use-settings-pages.ts';
import { workspaces } from '../workspaces.ts';
import { workspaceTexts } from './workspace-words.ts';

/** The one page of the settings that work begins with: it stands among the workspaces. */
const MODELS = '/settings/models';

interface SettingsCommand extends PaletteCommand {
  /** Its address, where it is a page. A setting has none. */
  page?: string;
}

/**
 * Expects the commands of the models page, which get the fixed id "models" and the workspace group
 * here but keep their own label, icon and run.
 */
function useStudioCommands(models: readonly PaletteCommand[]): PaletteCommand[] {
  const { t, i18n } = useTranslation();
  const { navigate } = usePages();
  const { theme, setTheme } = useTheme();
  // Any theme other than dark counts as light, and the row then offers the dark one.
  const dark = theme === 'dark';
  const group = t('nav.workspaces');
  /** Many know the English words of the trade, whatever their language. */
  const inEnglishToo = (key: PlainKey) => [t(key), i18n.t(key, { lng: 'en' })];
  // The ids are searched along with label and keywords, so they double as search words: /clone
  // becomes "clone", and the bare / becomes "home".
  return [
    ...workspaces.map(({ path, title, icon, menu, prepare }) => ({
      id: path.slice(1) || 'home',
      label: t(title),
      keywords: [...(menu ? [menu.label] : []), ...(workspaceTexts[path] ?? [])].flatMap(inEnglishToo),
      group,
      icon,
      // The workspace's prepare, where it has one, is called first, and the navigation starts
      // without waiting for it.
      run: () => {
        prepare?.();
        return navigate(path);
      },
    })),
    ...models.map((command) => ({
      ...command,
      id: 'models',
      keywords: [t('nav.settings'), ...inEnglishToo('search.models'), ...(command.keywords ?? [])],
      group,
    })),
    {
      id: 'theme',
      label: t(dark ? 'app.switch_to_light' : 'app.switch_to_dark'),
      keywords: [t('preferences.theme'), 'theme', 'dark', 'light', 'mode'],
      group,
      icon: dark ? Sun : Moon,
      run: () => setTheme(dark ? 'light' : 'dark'),
    },
    {
      id: 'shortcuts',
      label: t('keyboard.title'),
      keywords: ['shortcuts', 'keyboard'],
      group,
      icon: Keyboard,
      shortcut: shownKeys(shortcuts.cheatsheet),
      run: () => showPalette('keys'),
    },
    {
      id: 'settings',
      label: t('nav.settings'),
      keywords: ['settings', 'preferences'],
      group,
      icon: Settings,
      shortcut: shownKeys(shortcuts.settings),
      run: () => navigate('/settings'),
    },
  ];
}

function useSettingsCommands(): SettingsCommand[] {
  const { t } = useTranslation();
  const { navigate } = usePages();
  const fieldsOf = useSettingsFields();
  const group = t('nav.settings');
  // Each page and each page below it gives one command for itself and one for each of its fields.
  // Ids are built from label keys, and of several commands with the same id the first is kept, so
  // a setting that stands on two pages opens the earlier one. Without that, rows would share a
  // React key and an element id.
  const commands = useSettingsPages().flatMap((page) =>
    [page, ...(page.below ?? [])].flatMap((one): SettingsCommand[] => {
      const { to, label, icon } = one;
      // Shared by the page and its fields: choosing a setting opens the page it stands on. The
      // page's label is among the field's keywords, so searching for the page finds its settings
      // too.
      const run = () => navigate(to);
      return [
        {
          page: to,
          id: `settings-${label}`,
          label: t(label),
          keywords: sectionsOf(one).flatMap(({ words = [], literals = [] }) => [
            ...words.map((key) => t(key)),
            ...literals,
          ]),
          group,
          icon,
          run,
        },
        ...fieldsOf(one).map(({ name, aliases = [], literals = [] }) => ({
          id: `settings-${name}`,
          label: t(name),
          keywords: [t(label), ...aliases.map((key) => t(key)), ...literals],
          group,
          icon,
          run,
        })),
      ];
    }),
  );
  // Some settings stand on several pages.
  return [...Map.groupBy(commands, ({ id }) => id).values()].map(([first]) => first!);
}

/** Everything the palette offers, each under its heading. Settings come last, and only once something is looked for. */
export function usePaletteCommands(brought: readonly PaletteCommand[]) {
  const pages = useSettingsCommands();
  // Only page commands carry an address, so the fields of the models page fail this test and stay
  // with the settings.
  const studio = useStudioCommands(pages.filter(({ page }) => page === MODELS));
  const settings = pages.filter(({ page }) => page !== MODELS);
  // Brings commands of one group together, in the order in which the groups first appear: groups
  // A, A from the studio and B, A from the sources come out as A, A, A, B. The panel starts a
  // caption wherever the group changes, so scattered rows would repeat it.
  const commands = [...Map.groupBy([...studio, ...brought], ({ group }) => group).values()].flat();
  return { commands, settings };
}
