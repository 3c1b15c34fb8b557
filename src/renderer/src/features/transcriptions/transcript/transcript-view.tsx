import { joinFacts } from '#page/i18n/joined.ts';
import { Download, RotateCcw, Text, Trash2 } from 'lucide-react';
import { memo, useEffect, useRef } from 'react';
import { CopyButton } from '#page/components/copy-button.tsx';
import { Disclosure } from '#page/components/disclosure.tsx';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { removeTranscription, type TranscriptionEntry } from '#page/lib/dictation/transcription-history.ts';
import { momentFormat } from '#page/lib/format/formatters.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { useMomentary } from '#page/lib/hooks/use-momentary.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { toast } from '#page/lib/toast.ts';
import { exportTranscripts } from '#page/lib/transcripts/export-transcripts.ts';
import { shownLanguage } from '#page/lib/transcripts/transcript-language.ts';
import { preferredTranscript } from '#page/lib/transcripts/transcript-text.ts';
import { speakTranscript } from '#page/speech/composer/speak-transcript.ts';
import { LongText } from './long-text.tsx';
import { SpokenLines } from './spoken-lines.tsx';

interface TranscriptViewProps {
  entry: TranscriptionEntry;
  /** Somebody has waited for it: it comes into view. */
  isNew: boolean;
  /** Of the page. */
  scrollBox: HTMLElement | null;
}

/** One transcript, and what can be done with it. */
export const TranscriptView = memo(function TranscriptView({ entry, isNew, scrollBox }: TranscriptViewProps) {
  const { t } = useTranslation();
  const { text, refined_text: refined = '', segments } = entry;
  const words = preferredTranscript(entry);
  const article = useRef<HTMLElement>(null);
  useEffect(() => {
    if (isNew) article.current?.scrollIntoView({ block: 'nearest' });
  }, [isNew]);
  return (
    <article
      ref={article}
      aria-label={t('projects.transcription')}
      className="grid grid-cols-[minmax(0,1fr)] gap-2 pb-8"
    >
      <TranscriptTools entry={entry} words={words} />
      {words ? <LongText text={words} /> : <p className="text-muted-foreground">{t('capture.no_speech')}</p>}
      {refined.trim() && refined.trim() !== text.trim() && (
        <Disclosure label={t('transcriptions.original_transcript')} className="grid gap-2 pt-1">
          <LongText text={text} />
          <CopyButton text={text} variant="ghost" className="flush-start justify-self-start" />
        </Disclosure>
      )}
      {segments.length > 0 && (
        <Disclosure label={t('transcriptions.segments_title')}>
          <SpokenLines segments={segments} scrollBox={scrollBox} />
        </Disclosure>
      )}
      {words && <ReuseButton words={words} language={entry.language} />}
    </article>
  );
});

function TranscriptTools({ entry, words }: { entry: TranscriptionEntry; words: string }) {
  const { t, i18n } = useTranslation();
  const moment = stampToMs(entry.timestamp);
  const facts = [
    moment !== null && momentFormat(i18n.language).format(moment),
    shownLanguage(entry.language, i18n.language),
    (entry.rough || entry.unsettled) && t('transcriptions.rough'),
  ];
  const [asking, ask] = useMomentary(false);
  function remove() {
    try {
      removeTranscription(entry.id);
    } catch {
      toast.error(t('modelSettings.failed'));
    }
  }
  const quiet = 'text-muted-foreground hover:text-foreground';
  return (
    <>
      <div className="flex flex-wrap items-center justify-end gap-x-1">
        <SectionLabel className="me-auto">
          <Text aria-hidden className="turns" />
          {joinFacts(facts)}
        </SectionLabel>
        <div className="flex items-center gap-x-1">
          <CopyButton text={words} variant="ghost" className={quiet} />
          <Button variant="ghost" size="sm" className={quiet} onClick={() => void exportTranscripts([entry])}>
            <Download aria-hidden />
            {t('transcriptions.export')}
          </Button>
          <IconTool label={t('transcriptions.delete')} className="flush-end" onClick={() => ask(true)}>
            <Trash2 />
          </IconTool>
        </div>
      </div>
      {asking && (
        <QuestionInPlace
          question={t('transcriptions.delete_confirm')}
          confirmLabel={t('transcriptions.delete')}
          onConfirm={remove}
          onCancel={() => ask(false)}
        />
      )}
    </>
  );
}

/** Hands the words to a voice that speaks them. */
function ReuseButton({ words, language }: { words: string; language: string }) {
  const { t } = useTranslation();
  const { navigate } = usePages();
  function reuse() {
    speakTranscript(words, language);
    runRendererTask('Reuse transcription in voice cloning', () => navigate('/clone'));
  }
  return (
    <Button variant="outline" className="mt-2 justify-self-start" onClick={reuse}>
      <RotateCcw aria-hidden />
      {t('transcriptions.use_as_script')}
    </Button>
  );
}
