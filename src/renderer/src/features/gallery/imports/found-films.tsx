import { ExternalLink } from 'lucide-react';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { openWebLink } from '#page/lib/web-link.ts';
import { watchAddress, type Imports } from './use-imports.ts';

/** What a search has found, to look at in the browser and to take a clip of. */
export function FoundFilms({ imports: { films, busy, take } }: { imports: Imports }) {
  const { t } = useTranslation();
  if (films.length === 0) return null;
  return (
    <section className="px-4 pb-6">
      <SectionLabel className="pb-1">{t('gallery.search_results', { count: films.length })}</SectionLabel>
      <ul>
        {films.map((film) => {
          const { video_id: id, title } = film;
          return (
            <li key={id} className="border-b py-2">
              <div className="flex items-center gap-2">
                <span dir="auto" title={title} className="min-w-0 flex-1 truncate text-page-start">
                  {title}
                </span>
                <Button
                  variant="ghost"
                  size="sm"
                  aria-label={t('common.named', { action: t('gallery.preview'), name: title })}
                  onClick={() => runRendererTask('Open found film', () => openWebLink(watchAddress(id)))}
                >
                  <ExternalLink aria-hidden />
                  {t('gallery.preview')}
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
            </li>
          );
        })}
      </ul>
    </section>
  );
}
