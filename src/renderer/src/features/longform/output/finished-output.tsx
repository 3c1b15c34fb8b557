/*
 * Shows the last finished output of a draft, with a player and the buttons to keep it. The output
 * path in the draft drives it: it becomes the audio address for playing and downloading, and
 * together with the chapters it yields a cue sheet where there is one. Both downloads go through
 * the same lasting save, so while one runs both buttons are locked, and a failure appears below
 * them. An audiobook gets the player that takes script and chapters; another mode gets the plain
 * player with its waveform turned off.
 */
import { AudioLines, Download, ListMusic } from 'lucide-react';
import { useMemo } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { audioUrl } from '#page/lib/api/sound-addresses.ts';
import { useLastingSave } from '#page/lib/files/lasting-save.ts';
import { saveExport, saveLocalFile } from '#page/lib/files/save.ts';
import { tellSaved } from '#page/lib/files/tell-saved.ts';
import { cueSheetFor } from '#page/lib/longform/cue-sheet.ts';
import type { LongformDraft, ProjectMode } from '#page/lib/longform/draft.ts';
import { isOutdated } from '#page/lib/longform/render-request.ts';
import { SyncedAudiobookPlayer } from '../audiobook/player/synced-player.tsx';

const TEXT = 'text/plain;charset=utf-8';

/**
 * The file is offered under the last part of its path, so 'books/one.m4b' is saved as 'one.m4b'.
 * The fallback needs || and not ??, because a path that ends in a slash gives an empty string
 * there, not undefined.
 */
const saveOutput = async (output: string): Promise<void> =>
  tellSaved(await saveExport(audioUrl(output), output.split('/').at(-1) || 'audiobook.m4b'));

interface FinishedOutputProps {
  mode: ProjectMode;
  draft: LongformDraft;
}

/** The last book or story that was made, to hear and to keep. */
export function FinishedOutput({ mode, draft }: FinishedOutputProps) {
  const { t } = useTranslation();
  const { output, outputScript, outputChapters, outputCachedChapters, outputFailedChapters } = draft;
  const { busy: saving, failure, place, save, dismiss } = useLastingSave(output);
  // Without a cue sheet its button isn't drawn. The callback words a numbered chapter in the
  // page's language, which is why `t` is among the dependencies.
  const cues = useMemo(
    () => cueSheetFor(outputChapters, output, (n) => t('audiobook.chapter_n', { n })),
    [outputChapters, output, t],
  );

  // Depends on the whole draft, because any edit may make the output outdated. It only adds a
  // warning: the older output can still be played and downloaded.
  const isOld = useMemo(() => isOutdated(mode, draft), [mode, draft]);

  return (
    <section
      aria-label={t('audiobook.ready')}
      className="-mx-4 mb-4 grid grid-cols-[minmax(0,1fr)] gap-3 rounded-lg border bg-card p-4"
    >
      <div ref={place} className="grid grid-cols-[minmax(0,1fr)] gap-3">
        <div className="flex flex-wrap items-center gap-2">
          <SectionLabel className="flex-1">
            <AudioLines aria-hidden />
            {t('audiobook.ready')}
          </SectionLabel>
          {cues && (
            <Button
              variant="ghost"
              size="sm"
              className="text-muted-foreground hover:text-foreground"
              disabled={saving}
              onClick={() => void save(() => saveLocalFile(new Blob([cues.body], { type: TEXT }), cues.filename))}
            >
              <ListMusic aria-hidden />
              {t('audiobook.download_cues')}
            </Button>
          )}
          <Button
            variant="outline"
            size="sm"
            disabled={saving}
            aria-busy={saving}
            onClick={() => void save(() => saveOutput(output))}
          >
            <Download aria-hidden />
            {t('audiobook.download')}
          </Button>
        </div>
        {isOld && <p className="text-warning-foreground">{t('audiobook.outdated')}</p>}
        {failure && <PipelineFailure fallback={failure} onDismiss={dismiss} />}
      </div>
      {mode === 'audiobook' && outputCachedChapters > 0 && (
        <p className="text-muted-foreground">{t('audiobook.cached_note', { count: outputCachedChapters })}</p>
      )}
      {outputFailedChapters > 0 && (
        <p className="text-muted-foreground">{t('audiobook.failed_note', { count: outputFailedChapters })}</p>
      )}
      {mode === 'audiobook' ? (
        <SyncedAudiobookPlayer src={audioUrl(output)} script={outputScript} chapters={outputChapters} />
      ) : (
        <WaveformPlayer src={audioUrl(output)} source={`longform-${mode}`} showWaveform={false} height={36} />
      )}
    </section>
  );
}
