/*
 * Lists the films a search has found, with a button to preview one and a button to import it. The
 * films, the busy flag and the import itself come from the shared imports object; the component's
 * own state is just which preview is open. The player is loaded when a preview is first opened.
 */
import { Play, X } from 'lucide-react';
import { useState } from 'react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { watchAddress, type Imports } from './use-imports.ts';

/**
 * A lazy component has to be the default export of its module, so the named VideoPlayer is wrapped
 * as one.
 */
const VideoPlayer = retryableLazy(async () => ({
  default: (await import('#page/components/media/video-player.tsx')).VideoPlayer,
}));

/** What a search has found, to look at, one at a time, and to take a clip of. */
export function FoundFilms({ imports: { films, busy, take } }: { imports: Imports }) {
  const { t } = useTranslation();
  // A single id and not a set, which is what keeps previews to one at a time. With 'a' open,
  // pressing 'b' stores 'b', so the player of 'a' unmounts as that of 'b' appears; pressing 'b'
  // again stores null.
  const [shown, setShown] = useState<string | null>(null);
  return (
    <section className="px-4 pb-6">
      <SectionLabel className="pb-1">{t('gallery.search_results', { count: films.length })}</SectionLabel>
      <ul>
        {films.map((film) => {
          const { video_id: id, title } = film;
          const open = shown === id;
          // Names what a press will do next, and serves both as the visible text and, joined with
          // the title, as the accessible name.
          const look = t(open ? 'common.close' : 'gallery.preview');
          return (
            <li key={id} className="border-b py-2">
              <div className="flex items-center gap-2">
                <span dir="auto" title={title} className="min-w-0 flex-1 truncate text-page-start">
                  {title}
                </span>
                <Button
                  variant="ghost"
                  size="sm"
                  aria-label={t('common.named', { action: look, name: title })}
                  aria-expanded={open}
                  onClick={() => setShown(open ? null : id)}
                >
                  {open ? <X aria-hidden /> : <Play aria-hidden />}
                  {look}
                </Button>
                <Button
                  variant="outline"
                  size="sm"
                  aria-label={t('common.named', { action: t('gallery.import'), name: title })}
                  disabled={busy}
                  onClick={() => void take(film)}
                >
                  {t('gallery.import')}
                </Button>
              </div>
              {open && (
                <div className="max-w-160 py-2">
                  <LazyBoundary fallback={null}>
                    <VideoPlayer src={watchAddress(id)} source={`gallery-search:${id}`} />
                  </LazyBoundary>
                </div>
              )}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
