import type { PlainKey, Translate } from '#page/i18n/keys.ts';

type Capability = 'mcp' | 'selfHost' | 'speechApi' | 'transcriptionApi' | 'localLlm' | 'phoneCalls' | 'workflow';

/** Lines to be pasted into a terminal, a file or another program. */
export interface Recipe {
  id: string;
  title: string;
  hint?: string;
  text: string;
  /** It also has speech written down, which a fresh installation can't do. */
  transcribes?: true;
  /** Offers it as a file of this name. */
  download?: { file: string; type: string };
}

export interface IntegrationSetup {
  capabilities: readonly Capability[];
  tagline: PlainKey;
  /** Where to read more, once that is published. */
  docs: string | null;
  /** The tool can be given a voice of its own, by the id that its recipe sends; empty where the user chooses it. */
  clientId?: string;
  /** Null for an address of the backend that nobody else could use. An integration without recipes has a panel. */
  recipes?: (baseUrl: string, t: Translate) => readonly Recipe[] | null;
}
