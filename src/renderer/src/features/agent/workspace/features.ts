import type { PlainKey } from '#page/i18n/index.ts';
import type { Feature } from '../dock.ts';

/** What an agent can be asked to work on, as the application names it. */
export const featureLabels = {
  repair: 'agentWorkspace.repair',
  setup: 'agentWorkspace.setup',
  clone: 'nav.clone',
  design: 'designWorkspace.title',
  dub: 'dubWorkspace.title',
  transcribe: 'nav.transcribe',
  stories: 'nav.stories',
  audiobook: 'audiobook.title',
  workflows: 'workflows.title',
  tools: 'tools.title',
} as const satisfies Record<Feature, PlainKey>;

export const allFeatures = Object.keys(featureLabels) as Feature[];
