/** A saved dub, as the backend keeps it. */
export interface DubProject {
  id: string;
  name: string;
  /** The source: a file's name, or a link. */
  video_path?: string | null;
  audio_path?: string | null;
  duration?: number;
  state?: Record<string, unknown>;
  /** In seconds or milliseconds, or written out. */
  updated_at?: number | string;
}
