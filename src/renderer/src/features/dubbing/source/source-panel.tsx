/*
 * Gathers the ways in which a source reaches a dub: a chosen file, a dropped file or a link. Files
 * and links go through `replace`, which either starts at once or, when work would be lost, parks
 * the start in `waiting` until the loss dialog is confirmed. Once there is a job, its row takes
 * the place of the empty drop area, and the link form shows only on demand. Subtitles have a
 * chooser of their own and pass straight to `onSubtitles`. The lock on the dub disables the
 * buttons, the form and the dropping of files alike.
 */
import { Captions } from 'lucide-react';
import { useRef, useState, type RefObject } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { dubStepPossible } from '#page/lib/dubbing/steps/run.ts';
import { useDubFields } from '#page/lib/dubbing/use-dub-fields.ts';
import { isGuest } from '#page/lib/guest.ts';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';
import { DubStepHeading } from '../sidebar/step-heading.tsx';
import { DubUrlForm } from './link-form.tsx';
import { LossDialog } from './loss-dialog.tsx';
import { RecognitionSettings } from './recognition-settings.tsx';
import { DubSourceRow } from './source-row.tsx';
import { SUBTITLES } from './subtitle-files.ts';
import { SubtitleReport } from './subtitle-report.tsx';

/**
 * The endings stand beside the general types for files whose type the system doesn't know.
 */
const MEDIA = 'audio/*,video/*,.mkv,.mov,.mp4,.wav,.mp3';

interface DubSourcePanelProps {
  /** The one chooser for films and recordings, which others may press, too. */
  inputRef: RefObject<HTMLInputElement | null>;
  /** Of the file that was chosen on this page, in bytes. */
  localSize?: number | undefined;
  removable: boolean;
  /** Lines or an interrupted job would be lost with the source. */
  confirmRemove: boolean;
  diarisationReady?: boolean | undefined;
  /**
   * Called after the loss was accepted, if there was one to accept; the parent needn't ask again.
   */
  onFile: (file: File) => void;
  onUrl: (link: string, cookieFile: File | null, fetchSubs: boolean) => void;
  onSubtitles: (file: File) => void;
  /**
   * The question before it is asked by the source row, not by `replace`.
   */
  onRemove: () => unknown;
}

/** Where a dub begins: the film or recording, and what is known of its speech. */
export function DubSourcePanel({
  inputRef,
  localSize,
  removable,
  confirmRemove,
  diarisationReady,
  onFile,
  onUrl,
  onSubtitles,
  onRemove,
}: DubSourcePanelProps) {
  const { t } = useTranslation();
  const session = useDubFields('jobId', 'filename', 'inputType', 'duration', 'fullDuration', 'inputIssue');
  const { jobId, inputIssue } = session;
  const locked = useDubLocked();
  const subtitles = useRef<HTMLInputElement>(null);
  // Holds the job for which the link form was opened, not a mere yes or no. When another job takes
  // its place, the ids no longer match and the form closes without a reset.
  const [linkFor, setLinkFor] = useState<string | null>(null);
  const linkMode = jobId !== null && linkFor === jobId;
  /** Another source that waits for a word: it takes the place of work that isn't saved. */
  const [waiting, setWaiting] = useState<(() => void) | null>(null);

  // React calls a function that is given to a state setter and stores what it returns. The outer
  // arrow makes `start` itself the stored value; without it the replacement would run before
  // anyone had agreed.
  const replace = (start: () => void) => (confirmRemove ? setWaiting(() => start) : start());
  /** From an interrupted job another file is a way on. */
  const takeFile = (file: File) => {
    // Both the chooser and a drop end here, so this check covers the two. It comes before the
    // question, so that nobody is asked about a loss for a file that can't be taken.
    if (dubStepPossible()) replace(() => onFile(file));
  };
  const takeLink: typeof onUrl = (...link) =>
    replace(() => {
      // The form closes only once the link was handed over. Whoever turns down the loss dialog
      // finds the form still open.
      onUrl(...link);
      setLinkFor(null);
    });
  // A drop doesn't pass through a button that could be disabled, so the lock is checked here, and
  // `held` keeps the drop outline away for the same reason.
  const { over, dropProps } = useFileDrop((file) => !locked && takeFile(file));
  const held = over && !locked;
  const chooseFile = () => inputRef.current?.click();

  return (
    <section
      className={cn(
        'grid grid-cols-[minmax(0,1fr)] gap-2 rounded-lg',
        held && 'outline-2 outline-offset-4 outline-ring',
      )}
      {...dropProps}
    >
      <DubStepHeading
        step={1}
        title={t('dub.upload_transcribe')}
        end={
          jobId && (
            <Button
              variant="ghost"
              size="sm"
              className="flush-end text-muted-foreground hover:text-foreground"
              disabled={locked || inputIssue !== null}
              onClick={() => subtitles.current?.click()}
            >
              <Captions aria-hidden />
              {t('dub.import_srt')}
            </Button>
          )
        }
      />
      <FileChooser ref={inputRef} accept={MEDIA} label={t('settings.audio_tools_choose_file')} onFile={takeFile} />
      <FileChooser ref={subtitles} accept={SUBTITLES} label={t('dub.import_srt')} onFile={onSubtitles} />
      {jobId ? (
        <DubSourceRow
          session={session}
          size={localSize}
          disabled={locked}
          removable={removable}
          linkMode={linkMode}
          confirmRemove={confirmRemove}
          onChangeFile={chooseFile}
          onToggleLink={isGuest() ? undefined : () => setLinkFor(linkMode ? null : jobId)}
          onRemove={onRemove}
        />
      ) : (
        <div
          className={cn(
            'grid gap-2.5 rounded-lg border border-dashed border-input p-3.5 text-center transition-colors',
            held && 'border-ring bg-muted',
          )}
        >
          <Button size="lg" disabled={locked} onClick={chooseFile}>
            {t('settings.audio_tools_choose_file')}
          </Button>
          <span className="text-xs text-muted-foreground">{t('dub.drop_here')}</span>
        </div>
      )}
      {/* What the owner's computer fetches from the web is the owner's choice. */}
      {(!jobId || linkMode) && !isGuest() && (
        <DubUrlForm
          key={jobId}
          hasFocus={linkMode}
          disabled={locked}
          onSubmit={takeLink}
          {...(linkMode && { onCancel: () => setLinkFor(null) })}
        />
      )}
      <SubtitleReport />
      <RecognitionSettings disabled={locked} diarisationReady={diarisationReady} />
      <LossDialog
        open={waiting !== null}
        onOpenChange={(open) => !open && setWaiting(null)}
        action={t('dub.change_file')}
        onConfirm={() => waiting?.()}
      />
    </section>
  );
}
