/*
 * Makes one recording for each character and offers them as files to save. A run renders the
 * stems, encodes them in the draft's format and only then stores them, together with the draft
 * they were made from. Whether they are still shown is decided on each render by comparing that
 * draft with the present one. Failures come from two places, the run and the saving of a file, and
 * share one message.
 */
import { AudioLines, Download, Square } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { saveLocalFile } from '#page/lib/files/save.ts';
import { namedCast, NARRATOR_ID } from '#page/lib/longform/cast.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { renderStoryStems } from '#page/lib/longform/story-takes.ts';
import { storyVoicesReady } from '#page/lib/longform/story-voices.ts';
import { toast } from '#page/lib/toast.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { isSameSound } from './same-sound.ts';
import { encodeStem, stemFilename } from './stem-files.ts';

interface StoryStemsProps {
  draft: LongformDraft;
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  onBusy?: ((busy: boolean) => void) | undefined;
}

/**
 * What a button needs to save one recording. The name is what is shown, the filename is made for
 * the disk and also serves as the key in the list.
 */
interface StemFile {
  name: string;
  audio: Blob;
  filename: string;
}

/** The story as one recording for each character, to be mixed elsewhere. */
export function StoryStems({ draft, profiles, disabled, onBusy }: StoryStemsProps) {
  const { t } = useTranslation();
  const { run, stop, busy, failure, dismiss } = useOneRequest(onBusy, { isAwaited: true });
  const [progress, setProgress] = useState({ done: 0, total: 0 });
  const [made, setMade] = useState<{ of: LongformDraft; files: StemFile[] }>();
  const [saveError, setSaveError] = useState<string | null>(null);
  // The format is compared separately because isSameSound leaves it out. A new title does not hide
  // the files; another format does, but they are not thrown away and show up again when the former
  // format is chosen.
  const files = made && made.of.format === draft.format && isSameSound(made.of, draft) ? made.files : [];
  const fault = failure ?? saveError;
  const list = useRef<HTMLUListElement>(null);
  // They come below everything else, half a minute after somebody asked for them.
  useEffect(() => {
    // Starting a run clears made as well, which sets this off while no list is drawn; the ref is
    // null then and nothing scrolls.
    list.current?.scrollIntoView({ block: 'nearest' });
  }, [made]);

  // Looks for a name in the cast first, then uses the narrator's label for the narrator's id, and
  // at last the id itself, so that a stem is never left without a name.
  const nameOf = (character: string) =>
    namedCast(draft.cast, t('stories.speakerNone')).find(({ id }) => id === character)?.name ??
    (character === NARRATOR_ID ? t('stories.speakerNone') : character);

  const make = () =>
    run(async (signal) => {
      setProgress({ done: 0, total: 0 });
      // The old files go before the new ones are made, so a run that fails or is stopped leaves
      // none behind.
      setMade(undefined);
      setSaveError(null);
      const stems = await renderStoryStems(draft, signal, profiles, (done, total) => {
        // Progress may still be reported after a stop, and must not overwrite the count of a later
        // run.
        if (!signal.aborted) setProgress({ done, total });
      });
      // The recordings are encoded side by side, but the results keep the order of stems; the
      // lookup by place below relies on that. Where one cannot be encoded, encodeStem gives back
      // its WAV, so the others are not lost.
      const encoded = await Promise.all(stems.map(({ blob }) => encodeStem(blob, draft.format, signal)));
      return () => {
        setMade({
          of: draft,
          files: encoded.map(({ audio, extension }, at) => {
            // The place goes into the filename, counted from 1, which tells characters of the same
            // name apart: two called Anna become story-1-Anna and story-2-Anna.
            const name = nameOf(stems[at]!.character);
            return { name, audio, filename: stemFilename(at + 1, name, extension) };
          }),
        });
        // One warning for the run, however many files stayed WAV. The format is checked first,
        // since with WAV chosen that extension is what was asked for.
        if (draft.format === 'mp3' && encoded.some(({ extension }) => extension === 'wav'))
          toast.warning(t('stories.mp3Fallback'));
      };
    });
  // Saving is not part of the run: a failure here leaves the files in place, and the button can be
  // pressed again. The former message goes first, so that it does not stand beside a new attempt.
  const save = async ({ audio, filename }: StemFile) => {
    setSaveError(null);
    try {
      await saveLocalFile(audio, filename);
    } catch (error) {
      setSaveError(describeError(error));
    }
  };

  return (
    <div className="py-4">
      <Disclosure label={t('stories.stems')} keepMounted className="grid justify-items-start gap-3 pt-2">
        <div className="flex items-center gap-3">
          <Button
            variant="outline"
            aria-busy={busy || undefined}
            disabled={busy || disabled || !storyVoicesReady(draft, profiles)}
            focusableWhenDisabled
            onClick={make}
          >
            {busy ? <Spinner /> : <AudioLines aria-hidden />}
            {t('stories.stems')}
          </Button>
          {busy && (
            <>
              <output className="text-muted-foreground tabular-nums">
                {progress.total ? `${progress.done} / ${progress.total}` : t('common.loading')}
              </output>
              <Button variant="ghost" onClick={stop}>
                <Square aria-hidden />
                {t('common.stop')}
              </Button>
            </>
          )}
        </div>
        {fault && (
          <PipelineFailure
            className="w-full"
            fallback={fault}
            onDismiss={() => {
              // Both have to be cleared. The failure of the run hides a save error, which would
              // otherwise appear as soon as the first is dismissed.
              dismiss();
              setSaveError(null);
            }}
          />
        )}
        {files.length > 0 && (
          <ul ref={list} className="flex scroll-mb-4 flex-wrap gap-2">
            {files.map((file) => (
              <li key={file.filename}>
                <Button variant="outline" onClick={() => void save(file)}>
                  <Download aria-hidden />
                  <bdi>{file.name}</bdi>
                </Button>
              </li>
            ))}
          </ul>
        )}
      </Disclosure>
    </div>
  );
}
