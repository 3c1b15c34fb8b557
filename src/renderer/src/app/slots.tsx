import type { ComponentType } from 'react';
import { latePart } from '#page/components/late-part.tsx';
import { Library } from './shell/library.tsx';

interface Slots {
  /** The saved voices and recent takes beside the pages for making speech. */
  library: ComponentType;
  /** How engines and hardware do, at the navigation's foot. */
  statusBar: ComponentType<{ compact: boolean }>;
  /** Below every page, and on the gate's screens. */
  agentDock: ComponentType;
  /** Beside the other ways out of an error. */
  reportBug: ComponentType<{ error: unknown }>;
  /** In the window's corner before the bell, in this order. */
  updatePill: ComponentType;
  accountMenu: ComponentType;
}

const Nothing = () => null;

/** Places in the frame that a capability fills with its component; until then they show nothing. */
export const slots: Slots = {
  library: Library,
  statusBar: latePart(async () => (await import('#page/features/status/status-bar.tsx')).StatusBar),
  agentDock: latePart(async () => (await import('#page/features/agent/agent-dock.tsx')).AgentDock),
  reportBug: Nothing,
  updatePill: latePart(async () => (await import('#page/features/updates/pill/update-pill.tsx')).UpdatePill),
  accountMenu: latePart(async () => (await import('#page/features/account/account-menu.tsx')).AccountMenu),
};

export const isFilled = (name: keyof Slots): boolean => slots[name] !== Nothing;
