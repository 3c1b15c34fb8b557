import type { ComponentType, ReactNode } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { Library } from './shell/library.tsx';

interface Slots {
  /** The saved voices and recent takes beside the pages for making speech. */
  library: ComponentType;
  /** How engines and hardware do, at the navigation's foot. */
  statusBar: ComponentType<{ compact: boolean; inline?: boolean; footerLeading?: ReactNode }>;
  /** Below every page, until there is an answer. */
  usageQuestion: ComponentType;
  /** Below every page, and on the gate's screens. */
  agentDock: ComponentType;
  /** In the window's corner before the bell, in this order. */
  callPill: ComponentType;
  recordingPill: ComponentType;
  updatePill: ComponentType;
  accountMenu: ComponentType;
}

/** Places in the frame that a capability fills with its component. */
export const slots: Slots = {
  library: Library,
  statusBar: latePart(async () => (await import('#page/features/status/status-bar.tsx')).StatusBar),
  usageQuestion: latePart(
    async () => (await import('#page/features/analytics/analytics-consent-banner.tsx')).AnalyticsConsentBanner,
  ),
  agentDock: latePart(async () => (await import('#page/features/agent/agent-dock.tsx')).AgentDock),
  callPill: latePart(async () => (await import('#page/features/calls/live-call-pill.tsx')).LiveCallPill),
  recordingPill: latePart(
    async () => (await import('#page/features/transcriptions/recording/recording-pill.tsx')).RecordingPill,
  ),
  updatePill: latePart(async () => (await import('#page/features/updates/pill/update-pill.tsx')).UpdatePill),
  accountMenu: latePart(async () => (await import('#page/features/account/account-menu.tsx')).AccountMenu),
};
