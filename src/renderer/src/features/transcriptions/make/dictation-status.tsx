/*
 * Shows a dictation that is under way, ended without words or failed, and nothing otherwise. State
 * and actions both come from the Dictation handed in; only the backend's stage is read here, to
 * word an error. A failure becomes a callout with the remedies that fit its issue, while the rest
 * gets a headline, the words so far and, while recording, a level strip.
 */
import { CopyButton } from '#page/components/copy-button.tsx';
import { SetUpLink } from '#page/components/models/engine-notice.tsx';
import { LevelStrip } from '#page/components/media/level-strip.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { changeDictation } from '#page/lib/dictation/dictation-selection.ts';
import { describeDictationIssue } from '#page/lib/dictation/live/describe-issue.ts';
import { isGuest } from '#page/lib/guest.ts';
import { dictationHeadline } from './dictation-headline.ts';
import type { Dictation } from './use-dictation.ts';

/** How the dictation on this page does, with its words as they come. What it has written is in the history. */
export function DictationStatus({ dictation }: { dictation: Dictation }) {
  const { t } = useTranslation();
  const backend = useBackendStatus().stage;
  const { busy, stage, issue, rough, text, settled, paused, retryable, level, start, retry, cancel } = dictation;
  // An error passes even when nothing is busy. Of the finished ones only those without text pass,
  // which is why the headline for 'done' can speak of no speech.
  if (!busy && stage !== 'error' && (stage !== 'done' || text)) return null;
  // The setting has to be changed before the start, so a change that fails begins no dictation.
  const switchOn = async () => {
    await changeDictation({ enabled: true });
    start();
  };
  const dismiss = (
    <Button variant="ghost" size="sm" onClick={cancel}>
      {t('common.dismiss')}
    </Button>
  );
  // The microphone would hear it.
  const readOut = stage === 'starting' || (stage === 'recording' && !paused) ? 'off' : 'polite';
  // Settled is an index into the text: with 'good day to' and 8, 'good day' stands in full colour
  // and ' to' is muted, as it may still change.
  const words = text && (
    <p aria-live={readOut} dir="auto" className="text-base whitespace-pre-wrap select-text text-page-start">
      {text.slice(0, settled)}
      <span className="text-muted-foreground">{text.slice(settled)}</span>
    </p>
  );
  // All others stand in the history.
  const unkept = issue === 'storage';
  // Words appear here only for the storage issue.
  if (stage === 'error')
    return (
      <Callout
        tone={issue === 'missed' ? 'warning' : 'error'}
        title={t(dictationHeadline(dictation))}
        actions={
          <>
            {(issue === 'model' || rough) && <SetUpLink family="dictation" />}
            {issue === 'off' && !isGuest() && (
              <Button variant="outline" size="sm" onClick={() => runRendererTask('Switch dictation on', switchOn)}>
                {t('capture.turn_on')}
              </Button>
            )}
            {retryable && (
              <Button variant="outline" size="sm" onClick={retry}>
                {t('referenceAsr.retry')}
              </Button>
            )}
            {unkept && <CopyButton text={text} variant="outline" />}
            {dismiss}
          </>
        }
      >
        <p className="empty:hidden">{describeDictationIssue(dictation, backend)}</p>
        {unkept && words}
      </Callout>
    );
  // Left are busy stages and an end without words; only the latter can be dismissed.
  return (
    <div className="grid gap-2">
      {stage === 'recording' && <LevelStrip label={t('recording.input_level')} level={level} />}
      <div className="flex items-center gap-2 text-muted-foreground">
        <output aria-live={readOut}>{t(dictationHeadline(dictation))}</output>
        {!busy && dismiss}
      </div>
      {words}
    </div>
  );
}
