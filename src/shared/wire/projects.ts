import type { DubSegment } from './dub-line.ts';
import { kept } from './fields.ts';
import type { TimeStamp } from './time-stamp.ts';

/** What is read of a saved session beside the page. The rest of it is the page's own. */
export interface SavedDub {
  dubJobId: string | null;
  dubSegments: readonly DubSegment[];
}

export const keptState = /* @__PURE__ */ kept<SavedDub>();

/** A saved dub, as the backend keeps it. */
export interface DubProject {
  id: string;
  name: string;
  /** The source: a file's name, or a link. */
  video_path?: string | null;
  audio_path?: string | null;
  duration?: number;
  state?: Record<string, unknown>;
  created_at?: number;
  /** In seconds or milliseconds, or written out. */
  updated_at?: number | string;
  /** How many lines each saved voice speaks. */
  voices?: Record<string, number>;
}

/** A file that was saved from the studio. */
export interface ExportRecord {
  id: string;
  filename?: string | null;
  destination_path: string;
  mode?: string | null;
  created_at?: TimeStamp | null;
}

/** A bundle that was sent from another device. */
export interface ReceivedBundle {
  id: string;
  title: string;
  incoming: boolean;
}

/** What a bundle held, as the backend gives it. A dub is saved there already. */
export interface UnpackedProject {
  kind: 'dub' | 'stories' | 'audiobook';
  title: string;
  projectId?: string;
  project?: { draft?: unknown };
  /** The names of the voices that neither came along nor are here. */
  left_voices?: string[];
}
