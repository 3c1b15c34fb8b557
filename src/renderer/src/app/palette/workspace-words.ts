import type { WorkspaceAddress } from '#page/lib/pages/addresses.ts';

/** Further words that find a workspace in the palette. */
export const workspaceWords: Readonly<Partial<Record<WorkspaceAddress, readonly string[]>>> = {
  '/clone': ['clone', 'cloning'],
  '/design': ['design', 'describe'],
  '/personas': ['voices', 'profiles', 'saved', 'personas'],
  '/gallery': ['gallery', 'community', 'presets'],
  '/stories': ['story', 'dialogue', 'cast'],
  '/audiobook': ['book', 'chapters', 'novel', 'narration'],
  '/dub': ['dub', 'dubbing', 'video', 'translate', 'subtitles'],
  '/batch': ['batch', 'queue', 'series', 'several videos', 'watch folder'],
  '/transcriptions': ['transcribe', 'transcript', 'dictation', 'speech to text', 'speakers', 'interview'],
  '/workflows': ['workflow', 'automation', 'steps'],
  '/calls': ['phone', 'telephone', 'call'],
  '/projects': ['saved', 'exports'],
  '/tools': ['tools', 'convert', 'sound effects', 'compare', 'file check', 'direction'],
  '/integrations': ['integrations', 'mcp', 'n8n', 'twilio', 'api'],
};
