/*
 * Works out from the dub session's phase, its spoken tracks and the line facts of the chosen
 * language which step was last reached, and offers the step that follows. The reached stage picks
 * the icon, the texts and the command of the button, so these stay in step with one another. When
 * lines lack words or translations, a warning takes the place of that button. Wordless lines get a
 * subtitle import instead, which works through a hidden file input.
 */
import { ArrowRight, Captions, CircleCheck, Download, Languages, Mic, Sparkles, TriangleAlert, X } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDubLocked } from '#page/lib/dubbing/dub-lock.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { textIn, wordsIn } from '#page/lib/dubbing/line.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { useReviewMode } from '#page/lib/review-mode.ts';
import { showExport } from '../export/show-export.ts';
import { SUBTITLES } from '../source/subtitle-files.ts';
import { useLineFacts } from '../view/line-facts.ts';
import { startSubtitles } from './intake.ts';
import { generateTargets, translateTargets } from './work/commands.ts';
import type { Translator } from './work/translator.ts';

/**
 * For each stage, the icon of what was reached and the icon of the step it leads to. The keys are
 * also built into text keys such as checkpoint.asr_title, so renaming one means renaming its texts
 * too.
 */
const STAGES = {
  asr: { icon: Mic, next: Languages },
  translate: { icon: Languages, next: Sparkles },
  done: { icon: CircleCheck, next: Download },
} as const;
type Stage = keyof typeof STAGES;

/** Between two long steps: what can be looked over now, and the next one. */
export function CheckpointBanner({ translator }: { translator: Translator }) {
  const { t } = useTranslation();
  const { code, ready } = translator;
  const reviewing = useReviewMode() === 'on';
  const locked = useDubLocked();
  const speechMissing = useTtsReadiness() !== null;
  const phase = useDub((session) => session.phase);
  /** Another language may be spoken already. */
  const isSpoken = useDub(({ tracks }) => tracks.includes(code ?? ''));
  const jobId = useDub((session) => session.jobId);
  const tooLong = useDub(
    ({ segments }) => segments.filter((line) => wordsIn(line, code).fit_status?.status === 'overflows').length,
  );
  // Trimmed first, so a line that holds nothing but spaces counts as silent.
  const silent = useDub(({ segments }) => segments.filter((line) => !textIn(line, code).trim()).length);
  const facts = useLineFacts(code);
  // Kept in component state, so a dismissed banner can come back once the component has been
  // unmounted.
  const [dismissed, setDismissed] = useState<readonly string[]>([]);

  // One translated line is enough to count as the translate stage: with 3 translated and 7
  // untranslated, the banner warns about the 7 instead of offering translation as a first step.
  const editing = facts.translated > 0 ? 'translate' : 'asr';
  const resting = phase === 'editing' || phase === 'done';
  // A finished dub counts as done only if the chosen language has its own track. Otherwise it
  // falls back to the editing stage, as when German is spoken and the user switches to French. In
  // phases other than editing and done this is null.
  const reached: Stage | null = phase === 'done' && isSpoken ? 'done' : resting ? editing : null;
  // What was reached stays true while the next step works, and the lines stay where they are.
  const [last, setLast] = useState<Stage | null>(reached);
  // Sets state while rendering, which React allows for a component's own state. The comparison is
  // what ends the repeat, and a null is not stored, so the previous stage survives the working
  // phases.
  if (reached && reached !== last) setLast(reached);
  const stage = reached ?? last;
  // Dismissal holds for one stage of one job: closing the banner after recognition does not hide
  // the one after translation.
  const id = `${jobId ?? 'draft'}:${stage}`;
  const wordless = stage === 'asr' ? silent : 0;
  // Outside review mode the banner appears just for wordless lines. The return has to stay below
  // the hooks above, because React needs them called in the same order on every render.
  if (!stage || facts.count === 0 || dismissed.includes(id) || (!reviewing && wordless === 0)) return null;

  const missing = stage === 'translate' ? facts.untranslated : 0;
  const unfinished = missing + wordless > 0;
  const { icon, next: Next } = STAGES[stage];
  const Icon = unfinished ? TriangleAlert : icon;
  // Export is not held back here. The other two steps need an unlocked dub and a chosen language;
  // after that, translating needs a ready translator and generating needs speech.
  const impossible = stage !== 'done' && (locked || !code || (stage === 'asr' ? !ready : speechMissing));
  const goOn = {
    asr: () => translateTargets(translator),
    translate: () => generateTargets(translator),
    done: showExport,
  };
  const hint = t(wordless > 0 ? 'checkpoint.wordless_hint' : `checkpoint.${stage}_hint`);
  const title = t(`checkpoint.${stage}_title`);
  return (
    <div
      role="status"
      // The end of these steps is announced where they are begun, every time.
      aria-live={stage === 'asr' || unfinished ? undefined : 'off'}
      title={hint}
      className="flex min-h-[41px] shrink-0 items-center gap-2 border-b px-(--lines-margin) text-muted-foreground"
    >
      <Icon aria-hidden className="size-4 shrink-0 text-icon-muted" />
      <span className="min-w-0 truncate">
        {wordless > 0
          ? t('checkpoint.wordless', { count: wordless })
          : missing > 0
            ? t('checkpoint.untranslated', { count: missing })
            : title}
        <span className="sr-only"> {hint}</span>
      </span>
      {stage === 'done' && tooLong > 0 && (
        <span className="flex min-w-0 items-center gap-1.5 text-warning-foreground">
          <TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />
          <span className="truncate">{t('checkpoint.timing_review', { count: tooLong })}</span>
        </span>
      )}
      <span className="ms-auto flex shrink-0 items-center">
        {wordless > 0 && <ImportSubtitles disabled={locked} />}
        {!unfinished && (
          <Button variant="ghost" size="sm" disabled={impossible} onClick={() => void goOn[stage]()}>
            <Next aria-hidden />
            {t(stage === 'done' ? 'exportModal.export' : `checkpoint.${stage}_cta`)}
            <ArrowRight aria-hidden className="turns" />
          </Button>
        )}
        <Button
          variant="ghost"
          size="icon-sm"
          className="flush-end"
          aria-label={t('checkpoint.dismiss_title')}
          title={t('checkpoint.dismiss_title')}
          onClick={() => setDismissed([...dismissed, id])}
        >
          <X aria-hidden />
        </Button>
      </span>
    </div>
  );
}

/** The words of a film whose speech was not recognised are often at hand in a file. */
function ImportSubtitles({ disabled }: { disabled: boolean }) {
  const { t } = useTranslation();
  // The visible button forwards its click to this input, so the disabled state only has to be put
  // on the button.
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <>
      <FileChooser
        ref={chooser}
        accept={SUBTITLES}
        label={t('dub.import_srt')}
        onFile={(file) => void startSubtitles(file)}
      />
      <Button variant="ghost" size="sm" disabled={disabled} onClick={() => chooser.current?.click()}>
        <Captions aria-hidden />
        {t('dub.import_srt')}
      </Button>
    </>
  );
}
