/*
 * Fetches a plan of the book's chapters on request and lets each be heard singly. The outer
 * component watches the parts of the draft that shape the sound, and gives the inner one a new key
 * when one of them changes, which throws away its plan and preview. Both requests go through one
 * `run`, which supplies the abort signal and the state that is shown, and both read the draft from
 * the session when they start, not from the props.
 */
import { Headphones, Play } from 'lucide-react';
import { useState } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { audioUrl } from '#page/lib/api/sound-addresses.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';
import { chapterPreviewBody } from '#page/lib/longform/render-request.ts';
import type { BusyPanelProps } from '../shared/panel-props.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import type { ChapterPreview, PlannedChapter } from '#shared/wire/narration.ts';
import * as audiobookRoutes from '#shared/wire/routes/audiobook.ts';

/** What a chapter sounds by. */
const HEARD = [
  'script',
  'voice',
  'language',
  'voiceCast',
  'lexicon',
  'overrides',
] as const satisfies (keyof LongformDraft)[];

/**
 * A function and not a value, so that each request takes the draft as it stands at that moment,
 * with words that the rendered `draft` may not have yet.
 */
const current = () => longformSession.getState().drafts.audiobook;

interface ChapterPreviewsProps extends Omit<BusyPanelProps, 'onChange'> {
  canPreview: boolean;
}

/** The book's chapters as the backend will cut them, each with its sound before the whole book is made. */
export function ChapterPreviews(props: ChapterPreviewsProps) {
  const { draft } = props;
  // Holds the draft against which later ones are compared, and a count that serves as the key. It
  // is set while rendering, so React renders again with the new key before the old plan can be
  // shown. The fields are compared by identity: an equal copy of the cast counts as a change,
  // while a change to a field that isn't in `HEARD` keeps the plan.
  const [heard, setHeard] = useState({ draft, version: 0 });
  // What was planned and heard of another text or cast holds no more, nor does a request that is under way.
  if (HEARD.some((field) => draft[field] !== heard.draft[field])) setHeard({ draft, version: heard.version + 1 });
  return <Previews key={heard.version} {...props} />;
}

/**
 * Its state lives as long as its key, so nothing here has to clear a plan or preview that no
 * longer fits the text.
 */
function Previews({ draft, disabled, canPreview, onBusy }: ChapterPreviewsProps) {
  const { t, i18n } = useTranslation();
  const number = new Intl.NumberFormat(i18n.language);
  const { run, busy, failure, dismiss } = useOneRequest(onBusy);
  const [plan, setPlan] = useState<PlannedChapter[]>([]);
  const [preview, setPreview] = useState<ChapterPreview | null>(null);

  // The work hands back a function that sets the plan and doesn't set it itself, which leaves it
  // to `run` whether and when the answer is applied.
  const showPlan = () =>
    run(async (signal) => {
      const { script, voice } = current();
      const { chapters } = await apiJson(audiobookRoutes.plan, {
        json: { text: script, default_voice: voice },
        signal,
      });
      return () => setPlan(chapters);
    });
  // `chapter` is the position in the plan, counted from 0, while a chapter without a title is
  // shown with a number counted from 1.
  const speak = (chapter: number) =>
    run(async (signal) => {
      const endActivity = beginAppActivity('synthesis');
      // The activity has to end also when the request is refused or aborted; without `finally` it
      // would stay open after a failure.
      try {
        const heard = await apiJson(audiobookRoutes.preview, { json: chapterPreviewBody(current(), chapter), signal });
        return () => setPreview(heard);
      } finally {
        endActivity();
      }
    });

  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-2 px-2">
      <Button
        variant="ghost"
        className="h-10 gap-2 justify-start justify-self-start flush-start"
        disabled={disabled || !/\S/.test(draft.script)}
        onClick={showPlan}
      >
        <Headphones aria-hidden className="text-icon-muted" />
        {t('audiobook.preview_plan')}
      </Button>
      {busy && (
        <output className="flex items-center gap-2 text-muted-foreground">
          <Spinner />
          {t('common.loading')}
        </output>
      )}
      {failure && <PipelineFailure fallback={failure} onDismiss={dismiss} />}
      {plan.length > 0 && (
        <ol className="max-h-56 overflow-y-auto">
          {plan.map(({ title, char_count }, at) => {
            // The same name serves the row, its tooltip and the label of the play button, so a
            // chapter without a title can still be told apart.
            const name = title || t('stories.chapterN', { n: at + 1 });
            return (
              // Two chapters may have one name.
              // oxlint-disable-next-line react/no-array-index-key
              <li key={at} className="flex min-h-10 items-center gap-2">
                <span className="grid min-w-0 flex-1">
                  <span dir="auto" className="truncate text-page-start" title={name}>
                    {name}
                  </span>
                  <span className="text-xs text-muted-foreground">
                    {t('stories.chars', { characters: number.format(char_count) })}
                  </span>
                </span>
                <IconTool
                  label={t('audiobook.preview_chapter', { title: name })}
                  disabled={disabled || !canPreview}
                  onClick={() => speak(at)}
                >
                  <Play className="solid" />
                </IconTool>
              </li>
            );
          })}
        </ol>
      )}
      {preview && (
        <figure className="grid gap-1.5">
          <figcaption dir="auto" className="truncate font-medium text-page-start">
            {preview.title}
          </figcaption>
          <WaveformPlayer
            src={audioUrl(preview.output)}
            source="chapter-preview"
            showWaveform={false}
            height={28}
            compact
          />
        </figure>
      )}
    </section>
  );
}
