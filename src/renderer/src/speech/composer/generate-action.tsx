import { Play, X } from 'lucide-react';
import { useRef, type MouseEvent, type RefObject } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Kbd, KbdGroup } from '#page/components/ui/kbd.tsx';
import { Progress } from '#page/components/ui/progress.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import { shownKey } from '#page/lib/shortcuts.ts';
import { useGenerateClone, type GenerationController } from '../generation/generation-provider.tsx';
import { shortSeconds } from '#page/lib/format/seconds.ts';

function stageLabel({ isGenerating, stage, modelStage }: GenerationController): PlainKey {
  if (!isGenerating) return 'clone.synthesize';
  if (stage === 'generating') return 'clone.generating_status';
  return stage === 'loading' && modelStage ? `synthesisState.${modelStage}` : `synthesisState.${stage}`;
}

/** A key pressed again this soon after a stop still means the stop. */
const AFTER_STOP_MS = 500;

interface GenerateActionProps {
  /** Nothing stands in the way of this page's next take. */
  ready: boolean;
  /** Names what does. */
  reasonId: string | undefined;
  /** Whether the time is told with how much of the take has arrived. */
  tellsShare?: boolean;
  onGenerate: () => void;
}

/** The one button that makes a take. While it works it tells how far it is, and can be stopped. */
export function GenerateAction({ ready, reasonId, tellsShare = false, onGenerate }: GenerateActionProps) {
  const { t } = useTranslation();
  const take = useGenerateClone();
  const generate = useRef<HTMLButtonElement>(null);
  const stoppedAt = useRef(-AFTER_STOP_MS);
  /** It takes the place and the focus of Stop: a second click or a key that is held makes no take. */
  const press = ({ detail }: MouseEvent) => {
    const now = performance.now();
    const byKey = detail === 0;
    if (byKey && now - stoppedAt.current < AFTER_STOP_MS) stoppedAt.current = now;
    else if (detail < 2) onGenerate();
  };
  const stop = () => {
    stoppedAt.current = performance.now();
    take.cancel();
  };
  const { isGenerating, stage, modelProgress, progress, elapsedSeconds } = take;
  const label = t(stageLabel(take));
  const reached = stage === 'loading' ? modelProgress : progress;
  const told = reached !== null && (tellsShare || stage === 'loading') ? `${inPercent(reached)} · ` : '';
  return (
    // The second press of a double click finds no button to press, and would take the focus away.
    <div
      role="presentation"
      className="relative flex gap-2"
      onMouseDown={(event) => isGenerating && event.preventDefault()}
    >
      <Button
        ref={generate}
        variant={isGenerating ? 'secondary' : 'default'}
        size="lg"
        className="min-w-0 shrink"
        disabled={!ready || isGenerating}
        focusableWhenDisabled
        aria-label={label}
        aria-busy={isGenerating}
        aria-describedby={reasonId}
        aria-keyshortcuts="Control+Enter Meta+Enter"
        onClick={press}
      >
        {/* Without room for all of it the keys go to a second line and then the icon to one above, both out of sight. */}
        <span className="flex h-5 min-w-0 flex-wrap justify-center gap-x-2 overflow-hidden">
          <span className="flex h-5 max-w-full flex-wrap content-end items-center justify-center gap-x-2 overflow-clip">
            {isGenerating ? <Spinner className="text-muted-foreground" /> : <Play className="solid" />}
            <span role={isGenerating ? 'status' : undefined} className="truncate">
              {label}
            </span>
          </span>
          {!isGenerating && (
            <KbdGroup aria-hidden className="hidden @min-[33.75rem]/composer:inline-flex">
              <Kbd>{shownKey('Mod')}</Kbd>
              <Kbd>↵</Kbd>
            </KbdGroup>
          )}
        </span>
        {isGenerating && (
          <span dir="ltr" className="font-mono text-xs text-muted-foreground tabular-nums">
            {told + shortSeconds(elapsedSeconds)}
          </span>
        )}
      </Button>
      {isGenerating && (
        <>
          <StopButton label={t('clone.cancel_generation')} next={generate} onStop={stop} />
          <Progress
            aria-label={t('clone.generating_status')}
            value={reached}
            className="absolute inset-x-0 -bottom-[5px] **:data-[slot=progress-track]:h-0.5"
          />
        </>
      )}
    </div>
  );
}

interface StopButtonProps {
  label: string;
  /** Takes the focus when the button goes with it. */
  next: RefObject<HTMLElement | null>;
  onStop: () => void;
}

function StopButton({ label, next, onStop }: StopButtonProps) {
  const handOn = (button: HTMLElement) => () => {
    if (button === document.activeElement) next.current?.focus();
  };
  return (
    <Button
      ref={(button: HTMLElement | null) => (button ? handOn(button) : undefined)}
      variant="outline"
      size="icon-lg"
      aria-label={label}
      title={label}
      onClick={onFirstClick(onStop)}
    >
      <X />
    </Button>
  );
}
