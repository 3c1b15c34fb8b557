import type { WorkspaceAddress } from './addresses.ts';

/** The hue of each workspace's icon; they all share lightness and chroma. */
export const workspaceHues: Readonly<Partial<Record<WorkspaceAddress, number>>> = {
  '/clone': 293,
  '/design': 354,
  '/personas': 215,
  '/gallery': 163,
  '/stories': 237,
  '/audiobook': 75,
  '/dub': 304,
  '/batch': 50,
  '/transcriptions': 185,
  '/workflows': 110,
  '/projects': 130,
  '/tools': 86,
  '/integrations': 150,
};
