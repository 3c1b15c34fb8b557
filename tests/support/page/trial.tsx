/*
 * Provides the pieces of a pretend capability: pages, settings sections, commands and a banner.
 * They meet in one small store: running the command raises a count that the banner shows, and a
 * flag decides whether one section throws.
 */
import { Sparkles } from 'lucide-react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import type { PaletteCommand } from '#page/lib/palette-command.ts';

/** A capability as one joins the studio: a workspace with a page below it, and its share of everything else. */
export const TrialPage = () => (
  <>
    <WorkspaceHeader>
      <h1>Trial</h1>
    </WorkspaceHeader>
    <PageLink to="/integrations/first">First trial</PageLink>
  </>
);

export const TrialDetail = () => (
  <WorkspaceHeader>
    <h1>First trial</h1>
  </WorkspaceHeader>
);

/**
 * One store for whatever imports this module, so a changed value stays until somebody sets it
 * back.
 */
export const trialStore = createStore(() => ({ allowed: false, broken: true, runs: 0 }));
export const useTrialAllowed = (): boolean => useStore(trialStore, ({ allowed }) => allowed);

export const TrialSettings = () => <SettingsSection title="Trial settings">{null}</SettingsSection>;
export function TrialFault() {
  // The flag is true at first, so the section throws while it renders. Once the flag is false, a
  // new attempt at rendering draws the section.
  if (useStore(trialStore, ({ broken }) => broken)) throw new Error('A section fails');
  return <SettingsSection title="Trial mended">{null}</SettingsSection>;
}
export function useBrokenCommands(): never {
  throw new Error('Commands fail');
}
export const TrialFamily = () => <SettingsSection title="Trial family">{null}</SettingsSection>;

export const useTrialCommands = (): PaletteCommand[] => [
  {
    id: 'trial-run',
    label: 'Run the trial',
    group: 'Trials',
    icon: Sparkles,
    // Counts up from the state at that moment, so quick repeats are all counted. The store merges
    // the result, which leaves the other two values alone.
    run: () => trialStore.setState(({ runs }) => ({ runs: runs + 1 })),
  },
];

export const TrialBanner = () => <p>Trials: {useStore(trialStore, ({ runs }) => runs)}</p>;
