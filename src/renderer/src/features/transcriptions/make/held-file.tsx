import { AudioLines } from 'lucide-react';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { SynthesisDock } from '#page/components/workspace/synthesis-dock.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { useTranscriptionJob } from '#page/lib/transcripts/transcription-job.ts';
import { transcribe } from './transcribe.ts';

interface HeldFileProps {
  canTranscribe: boolean;
  /** Of the transcript that shows. */
  shownId: number | undefined;
}

/**
 * The recording of the last job, to compare with its words: beside another transcript it would pass for that one's.
 * One without words is not lost: it can still get them.
 */
export function HeldFile({ canTranscribe, shownId }: HeldFileProps) {
  const { t } = useTranslation();
  const { file, running, heard, error, savedId } = useTranscriptionJob();
  const isOfAnother = heard && savedId !== null && savedId !== shownId;
  const address = useObjectUrl(isOfAnother ? null : file);
  if (!file || !address) return null;
  return (
    <SynthesisDock>
      <section aria-label={file.name} className="grid grid-cols-[minmax(0,1fr)] gap-2">
        <div className="flex min-h-7 items-center justify-between gap-2">
          <SectionLabel className="min-w-0 shrink">
            <AudioLines aria-hidden />
            <bdi className="truncate">{file.name}</bdi>
          </SectionLabel>
          {!running && !heard && !error && (
            <Button variant="outline" size="sm" disabled={!canTranscribe} onClick={() => transcribe(file)}>
              {t('referenceAsr.retry')}
            </Button>
          )}
        </div>
        <WaveformPlayer key={address} src={address} source="transcription-reference" height={36} />
      </section>
    </SynthesisDock>
  );
}
