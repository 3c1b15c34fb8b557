import { CopyButton } from '#page/components/copy-button.tsx';
import { SetUpLink } from '#page/components/engine-notice.tsx';
import { LevelStrip } from '#page/components/media/level-strip.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { changeDictation } from '#page/lib/dictation/dictation-selection.ts';
import { describeDictationIssue } from '#page/lib/dictation/live/describe-issue.ts';
import type { DictationState } from '#page/lib/dictation/live/live-dictation.ts';
import { ServerLink } from './server-link.tsx';
import type { Dictation } from './use-dictation.ts';

function statusOf({ stage, issue, needsServer, modelStage, paused }: DictationState): PlainKey {
  if (issue === 'missed') return 'capture.incomplete';
  if (issue === 'off') return 'capture.off';
  if (needsServer && issue === 'transcription') return 'transcriptions.words_unknown';
  if (stage === 'error') return issue === 'model' ? 'transcriptions.missing_model' : 'transcriptions.failed';
  if (stage === 'done') return 'capture.no_speech';
  if (modelStage) return modelStage === 'downloading' ? 'capture.model_downloading' : 'capture.model_loading';
  if (stage === 'recording') return paused ? 'common.paused' : 'capture.listening_label';
  return stage === 'transcribing' ? 'capture.transcribing_label' : 'common.loading';
}

/** How the dictation on this page does, with its words as they come. What it has written is in the history. */
export function DictationStatus({ dictation }: { dictation: Dictation }) {
  const { t } = useTranslation();
  const backend = useBackendStatus().stage;
  const { busy, stage, issue, needsServer, text, settled, paused, retryable, level, start, retry, cancel } = dictation;
  if (!busy && stage !== 'error' && (stage !== 'done' || text)) return null;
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
  const words = text && (
    <p aria-live={readOut} dir="auto" className="text-base whitespace-pre-wrap select-text text-page-start">
      {text.slice(0, settled)}
      <span className="text-muted-foreground">{text.slice(settled)}</span>
    </p>
  );
  if (stage === 'error')
    return (
      <Callout
        tone="error"
        title={t(statusOf(dictation))}
        actions={
          <>
            {issue === 'model' && <SetUpLink family="dictation" />}
            {needsServer && <ServerLink />}
            {issue === 'off' && (
              <Button variant="outline" size="sm" onClick={() => runRendererTask('Switch dictation on', switchOn)}>
                {t('capture.turn_on')}
              </Button>
            )}
            {retryable && (
              <Button variant="outline" size="sm" onClick={retry}>
                {t('referenceAsr.retry')}
              </Button>
            )}
            {text && <CopyButton text={text} variant="outline" />}
            {dismiss}
          </>
        }
      >
        <p className="empty:hidden">{describeDictationIssue(dictation, backend)}</p>
        {words}
      </Callout>
    );
  return (
    <div className="grid gap-2">
      {stage === 'recording' && <LevelStrip label={t('recording.input_level')} level={level} />}
      <div className="flex items-center gap-2 text-muted-foreground">
        <output aria-live={readOut}>{t(statusOf(dictation))}</output>
        {!busy && dismiss}
      </div>
      {words}
    </div>
  );
}
