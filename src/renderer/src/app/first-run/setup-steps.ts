import { AudioLines, Cpu, ShieldCheck, Sparkles, type LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import { DictationDemo } from '#page/components/dictation/dictation-demo.tsx';
import { AnalyticsConsent } from '#page/features/analytics/analytics-consent.tsx';
import { ShortcutSettings } from '#page/features/dictation/settings/shortcut-settings.tsx';
import { DictationList } from '#page/features/models/engines/dictation-list.tsx';
import { PermissionsSettings } from '#page/features/settings/permissions/permissions-settings.tsx';
import type { PlainKey } from '#page/i18n/index.ts';
import { AccountConsent } from './account-consent.tsx';

export type StepName = 'system' | 'models' | 'privacy' | 'studio';

export interface SetupStep {
  name: StepName;
  title: PlainKey;
  icon: LucideIcon;
}

export const setupSteps: readonly SetupStep[] = [
  { name: 'system', title: 'setup.system_check', icon: Cpu },
  { name: 'models', title: 'models.pack_title', icon: AudioLines },
  { name: 'privacy', title: 'settings.privacy', icon: ShieldCheck },
  { name: 'studio', title: 'setup.enter_studio', icon: Sparkles },
];

/** What the step of privacy asks. Each reports whether it needs an answer, and has none to show once it doesn't. */
export const privacyQuestions: readonly ComponentType<{ onRequirementChange: (required: boolean) => void }>[] = [
  AnalyticsConsent,
  AccountConsent,
];

/** What dictation needs, which can be set up before the studio opens. */
export const dictationParts: readonly ComponentType[] = [
  PermissionsSettings,
  DictationList,
  DictationDemo,
  ShortcutSettings,
];
