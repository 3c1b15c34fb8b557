import { FileText, Mic, TextCursorInput } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { FileButton } from '../make/file-button.tsx';
import type { WaysIn } from '../make/use-ways-in.ts';

/** Stands in the place of a transcript when a search finds none. */
export function NothingFound() {
  const { t } = useTranslation();
  return (
    <section className="grid gap-2 py-6">
      <FileText aria-hidden className="size-5 text-icon-muted" />
      <h2 className="text-lg font-semibold">{t('transcriptions.empty_search_title')}</h2>
      <p className="text-muted-foreground">{t('transcriptions.empty_search_desc')}</p>
    </section>
  );
}

interface NoTranscriptsProps {
  ways: WaysIn;
  onDictate: () => void;
  onRecord: () => void;
}

/** The page before the first transcript: the three ways to one, unless one of them is being gone. */
export function NoTranscripts({ ways, onDictate, onRecord }: NoTranscriptsProps) {
  const { t } = useTranslation();
  const { busy, capturing, canUpload, canDictate } = ways;
  return (
    <section className="grid gap-2 py-6">
      <Mic aria-hidden className="size-5 text-icon-muted" />
      <h2 className="text-lg font-semibold">{t('transcriptions.empty_title')}</h2>
      {!busy && !capturing && (
        <div className="flex flex-wrap gap-2 pt-2">
          <FileButton size="lg" variant={canUpload ? 'default' : 'outline'} disabled={!canUpload} />
          <Button variant="outline" size="lg" disabled={!canUpload} onClick={onRecord}>
            <Mic aria-hidden />
            {t('clone.record')}
          </Button>
          <Button variant="outline" size="lg" disabled={!canDictate} onClick={onDictate}>
            <TextCursorInput aria-hidden />
            {t('transcriptions.capture')}
          </Button>
        </div>
      )}
    </section>
  );
}
