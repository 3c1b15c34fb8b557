import type { PlainKey } from '#page/i18n/index.ts';
import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';

/** Further texts that find a workspace in the palette. */
export const workspaceTexts: Readonly<Partial<Record<WorkspaceAddress, readonly PlainKey[]>>> = {
  '/': ['app.name'],
  '/clone': ['search.clone'],
  '/design': ['search.design'],
  '/personas': ['nav.persona', 'search.personas'],
  '/gallery': ['nav.persona', 'search.gallery'],
  '/stories': ['stories.newStory', 'projects.title', 'search.stories'],
  '/audiobook': ['search.audiobook'],
  '/dub': ['search.dub'],
  '/batch': ['search.batch'],
  '/transcriptions': ['nav.dictation', 'search.transcriptions'],
  '/workflows': ['search.workflows'],
  '/calls': ['search.calls'],
  '/projects': ['search.projects'],
  '/tools': ['search.tools'],
  '/integrations': ['search.integrations'],
};
