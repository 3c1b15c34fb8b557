/*
 * Chooses what a row unfolds: the facts of a finished book, the film of a take, or null when it
 * has neither.
 */
import type { ReactNode } from 'react';
import { videoSource } from '#page/components/media/source.ts';
import type { PlainKey } from '#page/i18n/index.ts';
import { audioUrl } from '#page/lib/api/sound-addresses.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import type { LibraryRow } from './library-rows.ts';
import { RenderDetails } from './render-details.tsx';

/**
 * The player is fetched when it is first drawn. Its named export is passed on as `default`, where
 * a lazy component is looked for.
 */
const VideoPlayer = retryableLazy(
  async () => ({ default: (await import('#page/components/media/video-player.tsx')).VideoPlayer }),
  <div className="aspect-video rounded-lg bg-black" />,
);

/** What unfolds below a row: how a finished book was made, or a film that has got another voice. */
export function detailsOf({ render, take }: LibraryRow): { label: PlainKey; content: ReactNode } | null {
  if (render) return { label: 'projects.render_details', content: <RenderDetails render={render} /> };
  // Takes with sound alone have nothing to unfold.
  if (!take?.video_path) return null;
  const film = videoSource(audioUrl(take.video_path), take.video_path);
  return { label: 'convert.video_result', content: <VideoPlayer src={film} source={`film-${take.id}`} load="eager" /> };
}
