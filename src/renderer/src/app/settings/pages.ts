import {
  Boxes,
  Braces,
  ChartNoAxesColumn,
  Cpu,
  HardDrive,
  HeartHandshake,
  Info,
  KeyRound,
  Lock,
  Palette,
  RefreshCw,
  ScrollText,
  Settings2,
  Share2,
  ShieldCheck,
  SpellCheck,
  UserRound,
  Wifi,
  Wrench,
  type LucideIcon,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import type { PlainKey } from '#page/i18n/index.ts';
import { useAccountOffered } from '#page/lib/account/use-account-offered.ts';
import { familyIcons } from '#page/lib/models/families.ts';
import type { SettingsAddress } from '#page/lib/pages/addresses.ts';
import { supportOffered } from '#page/lib/support-offered.ts';
import type { ModelFamily } from '#shared/wire/models.ts';

export interface SettingsSubpage {
  to: SettingsAddress;
  label: PlainKey;
  icon: LucideIcon;
  /** Its one section takes the whole height and scrolls by itself. */
  fullHeight?: boolean;
  /** Only the speech backend knows its settings: its state stands in their place while it is away. */
  ofBackend?: boolean;
  /** About this device alone: everything else belongs to the owner of the computer that shares the studio. */
  forGuests?: boolean;
  /** Stands apart, at the foot of the list. */
  atFoot?: boolean;
  /** The settings never open here by themselves. */
  unremembered?: boolean;
  /** A tool for the title bar. */
  tool?: ComponentType;
}

export interface SettingsPageEntry extends SettingsSubpage {
  /**
   * A hook: whether there is this page at the moment, and those below it. While there isn't, their addresses show the
   * first page.
   */
  useShown?: () => boolean;
  /** Pages below this one, listed while it or one of them is open. Any other address below it shows the page itself. */
  below?: readonly SettingsSubpage[];
}

/** The page of a family of models. */
const family = (name: ModelFamily): SettingsSubpage => ({
  to: `/settings/models/${name}`,
  label: `engineSidebar.${name}`,
  icon: familyIcons[name],
  ofBackend: true,
});

/**
 * Every page of the settings, in the order of their list. Routes, list, search and palette are made from this table: a
 * page joins by one row, and by its sections in `page-sections.ts`: the start needs to know only which pages there are.
 */
export const settingsPages: readonly SettingsPageEntry[] = [
  {
    to: '/settings/general',
    label: 'preferences.general',
    icon: Settings2,
    forGuests: true,
  },
  {
    to: '/settings/appearance',
    label: 'preferences.appearance',
    icon: Palette,
    forGuests: true,
    tool: latePart(
      async () =>
        (await import('#page/features/settings/appearance/appearance-reset-button.tsx')).AppearanceResetButton,
    ),
  },
  {
    to: '/settings/models',
    label: 'modelSettings.models',
    icon: Boxes,
    ofBackend: true,
    below: (['tts', 'asr', 'dictation', 'diarisation', 'translation', 'llm'] as const).map(family),
  },
  {
    to: '/settings/pronunciation',
    label: 'pronunciation.title',
    icon: SpellCheck,
    ofBackend: true,
  },
  {
    to: '/settings/updates',
    label: 'updates.tab',
    icon: RefreshCw,
  },
  {
    to: '/settings/network',
    label: 'settings.network',
    icon: Wifi,
    ofBackend: true,
  },
  {
    to: '/settings/sharing',
    label: 'sharing.title',
    icon: Share2,
    ofBackend: true,
  },
  {
    to: '/settings/credentials',
    label: 'settings.credentials',
    icon: KeyRound,
    ofBackend: true,
  },
  {
    to: '/settings/account',
    label: 'account.title',
    icon: UserRound,
    useShown: useAccountOffered,
    unremembered: true,
  },
  {
    to: '/settings/performance',
    label: 'settings.perf_title',
    icon: Cpu,
  },
  {
    to: '/settings/usage',
    label: 'settings.usage',
    icon: ChartNoAxesColumn,
    ofBackend: true,
  },
  {
    to: '/settings/privacy',
    label: 'settings.privacy',
    icon: ShieldCheck,
    ofBackend: true,
  },
  {
    to: '/settings/permissions',
    label: 'permissions.title',
    icon: Lock,
  },
  {
    to: '/settings/storage',
    label: 'settings.storage',
    icon: HardDrive,
    ofBackend: true,
  },
  {
    to: '/settings/diagnostics',
    label: 'about.title',
    icon: Info,
  },
  {
    to: '/settings/openapi',
    label: 'openapi.title',
    icon: Braces,
    fullHeight: true,
  },
  {
    to: '/settings/media',
    label: 'settings.audio_tools',
    icon: Wrench,
  },
  {
    to: '/settings/logs',
    label: 'settings.logs',
    icon: ScrollText,
    fullHeight: true,
    unremembered: true,
  },
  {
    to: '/settings/support',
    label: 'donate.title',
    icon: HeartHandshake,
    atFoot: true,
    useShown: supportOffered,
  },
];
