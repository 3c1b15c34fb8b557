/*
 * Draws the controls that start or stop speaking a whole document, with the messages that belong
 * to them. Nothing is kept here: what appears follows from the session state passed in, compared
 * with the mode the panel is drawn for. The active mode decides between the stop and the generate
 * button, while `spoken` decides where the notes on failed and stopped work appear. The sentence
 * from `statusLine` is also the description of the generate button, so it is kept for screen
 * readers where it isn't seen.
 */
import { Play, Square } from 'lucide-react';
import { LongformActivityCard } from '#page/components/longform/activity-card.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { LongformSessionState } from '#page/lib/longform/longform-session.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import type { Blocker } from './generate-blocker.ts';
import { GenerationProgress } from './generation-progress.tsx';

/**
 * The drafts are left out, as nothing here reads the text of a document.
 */
type RenderState = Omit<LongformSessionState, 'drafts'>;

/**
 * The status paragraph and the button's `aria-describedby` must share this id. As it is fixed, a
 * page can hold one such panel at a time.
 */
const STATUS_ID = 'generate-status';
/** As wide as the side panel, but not as the page. */
const WIDE = 'w-full @min-[40rem]:w-56 @min-[40rem]:justify-self-end';

/** What goes on here now, or what stands in the way. */
export function statusLine(t: Translate, render: RenderState, mine: boolean, reason: string | null): string {
  // An empty string is falsy, so without a reason both the paragraph and the button's reference to
  // it disappear.
  if (!mine) return reason ?? '';
  const { stage, completed, total } = render;
  if (stage === 'assembling') return t('audiobook.assembling');
  if (stage === 'starting') return t('audiobook.starting');
  // `completed` counts what is behind, so one more names the part in work: 3 of 10 reads as 4 of
  // 10. The cap keeps 10 of 10 from reading as 11.
  return t('audiobook.progress_summary', { current: Math.min(completed + 1, total), total });
}

interface GeneratePanelProps {
  mode: ProjectMode;
  render: RenderState;
  blocker: Blocker | null;
  reason: string | null;
  onGenerate: () => void;
  onStop: () => void;
}

/** Makes the whole text speak, and tells how far it is. */
export function GeneratePanel({ mode, render, blocker, reason, onGenerate, onStop }: GeneratePanelProps) {
  const { t } = useTranslation();
  const { active, activeName, activeIsOpen, spoken, stage, failed, stopped } = render;
  const mine = active === mode;
  // Compared apart from `active`, because the note on stopping appears only when nothing is active
  // any more.
  const toldHere = spoken === mode;
  const status = statusLine(t, render, mine, reason);
  // During `starting` the progress block stays away and the status line is visible instead. After
  // that the block takes over, and the line is only read out.
  const inProgress = mine && stage !== 'starting';
  // The notice on the page says the same of the engine, and the progress the same of the chapters.
  const heardOnly = inProgress || (!active && blocker === 'engine');
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2">
      {toldHere && failed > 0 && (
        <output className="px-2 text-muted-foreground">{t('audiobook.failed_note', { count: failed })}</output>
      )}
      {toldHere && stopped && !active && (
        <output className="px-2 text-muted-foreground">{t('audiobook.stopped_note')}</output>
      )}
      {inProgress && (
        <div className="max-h-[38vh] overflow-y-auto px-2 py-1">
          {!activeIsOpen && (
            <p dir="auto" className="truncate text-page-start text-muted-foreground">
              {activeName || t(`${mode}.untitled`)}
            </p>
          )}
          <GenerationProgress {...render} />
        </div>
      )}
      {active && !mine && <LongformActivityCard className="px-2" />}
      {status && (
        <p id={STATUS_ID} className={heardOnly ? 'sr-only' : 'px-2 text-muted-foreground'}>
          {status}
        </p>
      )}
      {mine ? (
        <Button variant="outline" size="lg" className={WIDE} onClick={onFirstClick(onStop)}>
          <Square aria-hidden className="solid size-3" />
          {t('common.stop')}
        </Button>
      ) : (
        <Button
          variant={blocker ? 'secondary' : 'default'}
          size="lg"
          className={WIDE}
          disabled={blocker !== null}
          aria-describedby={status ? STATUS_ID : undefined}
          onClick={onFirstClick(onGenerate)}
        >
          <Play aria-hidden className="solid" />
          {t(mode === 'stories' ? 'stories.generateAll' : 'audiobook.create')}
        </Button>
      )}
    </div>
  );
}
