/*
 * Fills the space for the lines with one of two views. Without a job it invites the user to begin,
 * with an optional demo. With a job it shows the source, its name, what is going on and what can
 * be done next. The job and the facts about its file come from the dub session, while the running
 * step and the actions come from the parent.
 */
import { Film, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { videoSource } from '#page/components/media/source.ts';
import { VideoPlayer } from '#page/components/media/video-player.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { DUB_INPUT_ISSUE_KEYS } from '#page/lib/dubbing/input-issues.ts';
import { compactSourceLabel } from '#page/lib/dubbing/source-label.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';
import { DubProgress } from './progress-line.tsx';

/**
 * Both players below carry this one name as their source.
 */
const PREVIEW = 'dub-source-preview';

interface DubEmptyStateProps {
  /**
   * Wins over an input issue: while true, the stage is shown in place of the warning, and the
   * buttons are gone.
   */
  busy: boolean;
  /** What the running step does. */
  stage: string;
  /** The address of the chosen file, as long as it is the source. */
  localPreview?: string | undefined;
  /**
   * Shown only as long as there is no job.
   */
  demo?: ReactNode;
  /** Listens to a source whose words aren't there, since that was cancelled. */
  onTranscribe: () => void;
  /**
   * Offered whenever there is a job and nothing runs, with or without an issue.
   */
  onChangeFile: () => void;
}

/** Stands in the place of the lines until there are some. */
export function DubEmptyState({ busy, stage, localPreview, demo, onTranscribe, onChangeFile }: DubEmptyStateProps) {
  const { t } = useTranslation();
  const session = useDubFields('jobId', 'filename', 'inputType', 'duration', 'inputIssue');
  const { jobId, filename, inputType, duration, inputIssue } = session;
  // The hooks stand above this return, since React needs them called in the same order at each
  // render, with a job or without.
  if (!jobId)
    return (
      <div className="grid justify-items-start gap-2">
        <Film aria-hidden className="mb-3 size-5 text-icon-muted" />
        <h2 className="text-xl font-semibold">{t('dub.video_dubbing_studio')}</h2>
        <p className="text-muted-foreground">{t('dub.supported_formats')}</p>
        {demo}
      </div>
    );
  // Three cases follow. Busy: the stage and no buttons. Idle with an input issue: the warning, and
  // changing the file as the main button, because transcribing isn't offered for such a source.
  // Idle without one: an empty status, transcribing as the main button and changing the file as
  // the outlined one. A duration of 0 is withheld from the waveform instead of being given as a
  // hint.
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] justify-items-start gap-4">
      {localPreview &&
        (inputType === 'audio' ? (
          <WaveformPlayer src={localPreview} source={PREVIEW} {...(duration > 0 && { durationHint: duration })} />
        ) : (
          <VideoPlayer src={videoSource(localPreview, filename, 'video/mp4')} source={PREVIEW} load="visible" />
        ))}
      <div className="grid max-w-full gap-1">
        <h2 title={filename} className="truncate text-xl font-semibold">
          <bdi>{compactSourceLabel(filename)}</bdi>
        </h2>
        <output className="flex items-center gap-1.5 text-muted-foreground">
          {busy && stage}
          {!busy && inputIssue && (
            <>
              <TriangleAlert aria-hidden className="text-warning" />
              {t(DUB_INPUT_ISSUE_KEYS[inputIssue])}
            </>
          )}
        </output>
      </div>
      {!busy && (
        <div className="flex flex-wrap gap-2">
          {!inputIssue && <Button onClick={onTranscribe}>{t('dub.transcribe')}</Button>}
          <Button variant={inputIssue ? 'default' : 'outline'} onClick={onChangeFile}>
            {t('dub.change_file')}
          </Button>
        </div>
      )}
      <DubProgress current={0} busy={busy} />
    </div>
  );
}
