import type { PlainKey } from '#page/i18n/index.ts';
import type { PageAddress } from '#page/lib/pages/addresses.ts';

/** Further texts that find a workspace in the palette. */
export const workspaceTexts: Readonly<Partial<Record<PageAddress, readonly PlainKey[]>>> = {
  '/': ['app.name'],
  '/personas': ['nav.persona'],
  '/gallery': ['nav.persona'],
  '/stories': ['stories.newStory', 'projects.title'],
  '/transcriptions': ['nav.dictation'],
};

/** Words that find a workspace, or a page of the settings, whatever the language. */
export const workspaceWords: Readonly<Partial<Record<PageAddress, readonly string[]>>> = {
  '/clone': ['clone', 'cloning'],
  '/design': ['voice design', 'describe'],
  '/personas': ['voices', 'profiles', 'saved', 'personas'],
  '/gallery': ['gallery', 'community', 'presets'],
  '/stories': ['story', 'dialogue', 'cast', 'new project'],
  '/audiobook': ['book', 'chapters', 'novel', 'narration', 'new project'],
  '/dub': ['dub', 'dubbing', 'video', 'translate', 'subtitles'],
  '/batch': ['batch', 'queue', 'series', 'several videos', 'watch folder'],
  '/transcriptions': ['transcribe', 'transcript', 'dictation', 'speech to text', 'speakers', 'interview'],
  '/workflows': ['workflow', 'automation', 'steps'],
  '/calls': ['phone', 'telephone', 'calls'],
  '/projects': ['projects', 'saved', 'exports', 'new project'],
  '/tools': ['tools', 'convert', 'sound effects', 'compare', 'file check', 'direction'],
  '/integrations': ['integrations', 'mcp', 'n8n', 'twilio', 'api'],
  '/settings/models': ['models', 'engines', 'download'],
};
