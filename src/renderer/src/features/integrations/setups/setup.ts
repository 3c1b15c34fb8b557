import type { ComponentType, ReactNode } from 'react';
import type { PlainKey, Translate } from '#page/i18n/index.ts';

type Capability = 'mcp' | 'selfHost' | 'speechApi' | 'transcriptionApi' | 'localLlm' | 'phoneCalls' | 'workflow';

/** Lines to be pasted into a terminal, a file or another program. */
export interface Recipe {
  id: string;
  title: string;
  hint?: string;
  text: string;
  /** Offers it as a file of this name. */
  download?: { file: string; type: string };
}

/** A setup of its own lays out the page's body with these. */
export interface PanelProps {
  /** The page's head, with the state beside the name and the main action before the link to the guide. */
  hero: (slots: { status?: ReactNode; action?: ReactNode }) => ReactNode;
  /** What it can do and its website: the last part of the rail. */
  rail: ReactNode;
}

export interface IntegrationSetup {
  capabilities: readonly Capability[];
  tagline: PlainKey;
  /** Where to read more, once that is published. */
  docs: string | null;
  /** Each tool can be given a voice of its own. */
  voiceBindings?: boolean;
  /** Null for an address of the backend that nobody else could use. */
  recipes?: (baseUrl: string, t: Translate) => readonly Recipe[] | null;
  /** Takes the place of the recipes. */
  panel?: ComponentType<PanelProps>;
}
