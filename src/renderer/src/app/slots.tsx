import type { ComponentType, ReactNode } from 'react';
import { Library } from './shell/library.tsx';

interface Slots {
  /**
   * Stands between the studio and a speech backend that isn't there. Settings pages are `exempt`: they show whatever
   * the backend does. `repairDock` is the agent's place on the gate's own screens.
   */
  backendGate: ComponentType<{ exempt: boolean; repairDock: ReactNode; children: ReactNode }>;
  commandPalette: ComponentType;
  /** The saved voices and recent takes beside the pages for making speech. */
  library: ComponentType<{ tab: 'voices' | 'takes' }>;
  /** How engines and hardware do, at the navigation's foot. */
  statusBar: ComponentType<{ compact: boolean }>;
  /** Below every page. */
  agentDock: ComponentType;
  /** Beside the other ways out of an error. */
  reportBug: ComponentType<{ error: unknown }>;
  /** The window's corner, in this order. */
  updatePill: ComponentType;
  accountMenu: ComponentType;
  notifications: ComponentType<{ enabled: boolean }>;
}

const Nothing = () => null;
const Through = ({ children }: { children: ReactNode }) => children;

/** Places in the frame that a capability fills with its component; until then they show nothing and let through. */
export const slots: Slots = {
  backendGate: Through,
  commandPalette: Nothing,
  library: Library,
  statusBar: Nothing,
  agentDock: Nothing,
  reportBug: Nothing,
  updatePill: Nothing,
  accountMenu: Nothing,
  notifications: Nothing,
};

/** Whether there is an agent to hand a failure to. */
export const hasRepairAgent = (): boolean => slots.agentDock !== Nothing;
