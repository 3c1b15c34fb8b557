import type { ComponentType, ReactNode } from 'react';

/** A panel lays out the page's body with these. */
export interface PanelProps {
  /** The page's head, with the state beside the name and the main action before the link to the guide. */
  hero: (slots: { status?: ReactNode; action?: ReactNode }) => ReactNode;
  /** What the integration can do and its website: the last part of the rail. */
  rail: ReactNode;
}

/** Integrations that are set up here rather than by recipes, by their slugs. Each panel is loaded with its page. */
export const panels: Readonly<Record<string, ComponentType<PanelProps>>> = {};
