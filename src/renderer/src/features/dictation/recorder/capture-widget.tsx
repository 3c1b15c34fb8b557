/*
 * Draws the dictation window from two subscriptions: the recorder's view says which live dictation
 * is shown, what became of its text and whether it was refused, and that live dictation supplies
 * stage and words. When the recorder puts another dictation in the view, the second subscription
 * moves along with it. The buttons call the recorder or the live dictation directly, and the
 * result comes back through the same subscriptions.
 */
import { Copy, Mic, Pause, Play, RotateCcw, Square, Wrench, X } from 'lucide-react';
import { useEffect, useRef, useSyncExternalStore } from 'react';
import { useStore } from 'zustand';
import { LevelStrip } from '#page/components/media/level-strip.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { cn } from '#page/lib/cn.ts';
import { describeDictationIssue, dictationIssueTitle, needsModel } from '#page/lib/dictation/live/describe-issue.ts';
import type { DictationState } from '#page/lib/dictation/live/dictation-state.ts';
import type { Delivery, Recorder } from './recorder.ts';

/**
 * The first match wins, so the order is the rule. What became of the text outranks the stage: with
 * stage "done", some text and delivery "copied", the title says copied and not the usual dictation
 * label.
 */
function statusOf(state: DictationState, delivery: Delivery): PlainKey {
  const { stage, modelStage, text, paused, reconnecting } = state;
  if (delivery === 'failed') return 'common.error';
  if (delivery === 'copied') return 'transcriptions.copied';
  if (stage === 'error') return dictationIssueTitle(state) ?? 'transcriptions.capture_failed';
  // Asked before the stage, as a dictation can still be "recording" while the connection is being
  // restored.
  if (reconnecting) return 'backend.attaching';
  if (modelStage === 'loading') return 'capture.model_loading';
  if (stage === 'transcribing') return 'capture.transcribing_label';
  if (stage === 'done') return text ? 'engineSidebar.dictation' : 'capture.no_speech';
  // Leaves the stages before recording, such as "starting", which all read as loading.
  if (stage !== 'recording') return 'common.loading';
  return paused ? 'common.paused' : 'capture.listening_label';
}

/** The whole page of the small window that shows while somebody dictates into another program. */
export function CaptureWidget({ recorder }: { recorder: Recorder }) {
  const { t } = useTranslation();
  const { live, delivery, refusal } = useStore(recorder.view);
  // Both functions are handed over without their object, so they must work without a caller's
  // "this". The snapshot must stay the same object until something changes, or React would render
  // again and again.
  const state = useSyncExternalStore(live.subscribe, live.getSnapshot);
  const backend = useBackendStatus().stage;
  const { stage, text, paused, rough, damagedModel, retryable } = state;

  // The cleanup that listen returns also cancels a capture still under way, so the recorder has to
  // be the same object from render to render.
  useEffect(() => recorder.listen(), [recorder]);
  useEffect(() => {
    // Bound to the window, so Escape works wherever the focus is, and at any stage.
    const cancel = ({ key }: KeyboardEvent) => key === 'Escape' && recorder.cancel();
    window.addEventListener('keydown', cancel);
    return () => window.removeEventListener('keydown', cancel);
  }, [recorder]);

  // "starting" counts as listening already, so the level strip is there and announcements are off
  // before the first word. A pause ends both.
  const listens = stage === 'starting' || (stage === 'recording' && !paused);
  // One message at most: a refusal comes before an issue of the dictation, and that before text
  // that couldn't be typed. The last needs text, as there is nothing to rescue without it.
  const issue =
    refusal ??
    describeDictationIssue(state, backend) ??
    (delivery === 'failed' && text ? t('capture.not_typed') : undefined);
  // A damaged model outranks the hint about rough text. Either is shown only beside text and
  // without an issue.
  const note = damagedModel ? t('capture.model_damaged', { model: damagedModel }) : rough && t('capture.rough');
  // Retrying may be offered at the same time; it then gets the outline style, leaving the emphasis
  // to the setup button.
  const noModel = needsModel(state);
  return (
    <main className="flex h-full flex-col border bg-background text-foreground">
      <header className="flex h-11 flex-none items-center gap-2 ps-4 pe-2.5 [app-region:drag]">
        <Mic aria-hidden className={cn('size-4 flex-none', listens ? 'text-primary' : 'text-muted-foreground')} />
        {/* The microphone would hear what is read out. */}
        <output aria-live={listens ? 'off' : 'polite'} className="min-w-0 flex-1 truncate font-medium">
          {t(refusal === null ? statusOf(state, delivery) : 'transcriptions.capture_failed')}
        </output>
        <Button
          variant="ghost"
          size="icon-sm"
          className="text-muted-foreground [app-region:no-drag] hover:text-foreground"
          aria-label={t('common.cancel')}
          onClick={() => recorder.cancel()}
        >
          <X aria-hidden />
        </Button>
      </header>
      <Words state={state} />
      {issue && <p className="flex-none px-4 pt-1 text-destructive-foreground">{issue}</p>}
      {note && text && !issue && <p className="flex-none px-4 pt-1 text-muted-foreground">{note}</p>}
      <footer className="flex h-13 flex-none items-center gap-2 px-4">
        {text && (
          <Button
            variant="ghost"
            size="sm"
            className="-ms-2.5 text-muted-foreground"
            onClick={() => void recorder.copy()}
          >
            <Copy aria-hidden />
            {t('transcriptions.copy')}
          </Button>
        )}
        {/* Empty, it needs no gap of its own: long words on the buttons do. */}
        <div className={cn('min-w-0 flex-1', !listens && '-ms-2')}>
          {listens && <LevelStrip label={t('recording.input_level')} level={live.getLevel} className="h-6" />}
        </div>
        {retryable && (
          <Button variant={noModel ? 'outline' : 'default'} size="sm" onClick={() => void live.retry()}>
            <RotateCcw aria-hidden />
            {t('referenceAsr.retry')}
          </Button>
        )}
        {noModel && (
          <Button size="sm" onClick={() => recorder.setUp()}>
            <Wrench aria-hidden />
            {t('engines.set_up')}
          </Button>
        )}
        {stage === 'recording' && (
          <>
            <Button variant="outline" size="sm" onClick={() => live.pause()}>
              {paused ? <Play aria-hidden className="fill-current" /> : <Pause aria-hidden className="fill-current" />}
              {t(paused ? 'common.resume' : 'common.pause')}
            </Button>
            <Button size="sm" onClick={() => void live.stop()}>
              <Square aria-hidden className="fill-current" />
              {t('common.stop')}
            </Button>
          </>
        )}
      </footer>
    </main>
  );
}

/** The newest words stay in view; those that may still change are paler. */
function Words({ state: { text, settled } }: { state: DictationState }) {
  const box = useRef<HTMLDivElement>(null);
  // Runs once the new words are in the page, so the height includes them. Each change of the text
  // scrolls to the end, even if somebody had scrolled up.
  useEffect(() => {
    box.current?.scrollTo({ top: box.current.scrollHeight });
  }, [text]);
  // "settled" is a position in the text: with "hello world" and 6, "hello " is drawn in full
  // colour and "world" paler.
  return (
    <div
      ref={box}
      dir="auto"
      className="min-h-0 flex-1 overflow-y-auto px-4 text-lg text-page-start whitespace-pre-wrap"
    >
      {text.slice(0, settled)}
      <span className="text-muted-foreground">{text.slice(settled)}</span>
    </div>
  );
}
