import { AudioLines, Cpu, ShieldCheck, Sparkles, type LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { PlainKey } from '#page/i18n/index.ts';
import { useAccount } from '#page/lib/account/use-account.ts';
import { AccountConsent } from './account-consent.tsx';

export type StepName = 'system' | 'models' | 'privacy' | 'studio';

export interface SetupStep {
  name: StepName;
  title: PlainKey;
  icon: LucideIcon;
  /** A hook: whether there is anything to do in it here. */
  useShown?: () => boolean;
}

const setupSteps: readonly SetupStep[] = [
  { name: 'system', title: 'setup.system_check', icon: Cpu },
  { name: 'models', title: 'models.pack_title', icon: AudioLines },
  {
    name: 'privacy',
    title: 'settings.privacy',
    icon: ShieldCheck,
    useShown: () => useAccount().state?.available === true,
  },
  { name: 'studio', title: 'setup.enter_studio', icon: Sparkles },
];

const always = () => true;
export const useSetupSteps = (): SetupStep[] => {
  const shown = setupSteps.map(({ useShown = always }) => useShown());
  return setupSteps.filter((_, row) => shown[row]);
};

/** What the step of privacy asks. Each reports whether it needs an answer, and has none to show once it doesn't. */
export const privacyQuestions: readonly ComponentType<{ onRequirementChange: (required: boolean) => void }>[] = [
  AccountConsent,
];

/** What dictation needs, which can be set up before the studio opens. */
export const dictationParts: readonly ComponentType[] = [];
