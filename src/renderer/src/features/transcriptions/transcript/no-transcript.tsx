import { FileText, Mic } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { FileButton } from '../make/file-button.tsx';
import type { WaysIn } from '../make/use-ways-in.ts';

interface NoTranscriptProps {
  searching: boolean;
  /** Offered where there is nothing yet. */
  ways: WaysIn | null;
}

/** Stands in the place of a transcript. */
export function NoTranscript({ searching, ways }: NoTranscriptProps) {
  const { t } = useTranslation();
  const Mark = searching ? FileText : Mic;
  return (
    <section className="grid justify-items-start gap-2 py-6">
      <Mark aria-hidden className="size-5 text-icon-muted" />
      <h2 className="text-lg font-semibold">
        {t(searching ? 'transcriptions.empty_search_title' : 'transcriptions.empty_title')}
      </h2>
      {searching && <p className="text-muted-foreground">{t('transcriptions.empty_search_desc')}</p>}
      {!searching && ways && (
        <div className="flex flex-wrap gap-2 pt-2">
          <FileButton size="lg" disabled={!ways.canUpload} />
          <Button variant="outline" size="lg" disabled={!ways.canRecord} onClick={ways.record}>
            <Mic aria-hidden />
            {t('clone.record')}
          </Button>
        </div>
      )}
    </section>
  );
}
