import type { ComponentType, ReactNode } from 'react';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';

/** A panel lays out the page's body with these. */
export interface PanelProps {
  /** The page's head, with the state beside the name and the main action before the link to the guide. */
  hero: (slots: { status?: ReactNode; action?: ReactNode }) => ReactNode;
  /** What the integration can do and its website: the last part of the rail. */
  rail: ReactNode;
}

/** Integrations that are set up here rather than by recipes, by their slugs. Each panel is loaded when it first shows. */
export const panels: Readonly<Record<string, ComponentType<PanelProps>>> = {
  twilio: retryableLazy<PanelProps>(async () => ({
    default: (await import('../telephony/telephony-setup.tsx')).TelephonySetup,
  })),
};
