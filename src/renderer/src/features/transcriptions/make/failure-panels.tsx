/*
 * Shows what a transcription job left outside the history: texts that could not be saved, and a
 * failure with ways to go on. FailurePanels takes the file and the unsaved texts from the shared
 * job state, while the failure itself is handed in by the caller. A retry passes the held file to
 * transcribe, which reads the chosen mode and the speaker setting at that moment. Dismissing goes
 * through the functions of the job module, so no panel keeps state of its own.
 */
import { Download, X } from 'lucide-react';
import { CopyButton } from '#page/components/copy-button.tsx';
import { Disclosure } from '#page/components/disclosure.tsx';
import { SetUpLink } from '#page/components/models/engine-notice.tsx';
import { RecommendedRecogniser } from '#page/components/models/recommended-recogniser.tsx';
import { FailureAction } from '#page/components/failure/failure-action.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { exportTranscripts } from '#page/lib/transcripts/export-transcripts.ts';
import { preferredTranscript } from '#page/lib/transcripts/transcript-text.ts';
import {
  clearTranscriptionFailure,
  dropUnsaved,
  saveUnsaved,
  transcriptionFailureTitle,
  useTranscriptionJob,
  type TranscriptionFailure as Failure,
} from '#page/lib/transcripts/transcription-job.ts';
import { modelFamily, modeStore } from '../choices.ts';
import { transcribe } from './transcribe.ts';

/**
 * Serves both the check that the page exists and the link to it, so the two cannot drift apart.
 */
const LOGS = '/settings/logs';

/** What became of a job that has not ended in the history. */
export function FailurePanels({ busy, failure }: { busy: boolean; failure: Failure | null }) {
  // Both panels can stand at once: texts of earlier jobs may still be unsaved when a later one
  // fails.
  const { file, unsaved } = useTranscriptionJob();
  return (
    <>
      {unsaved.length > 0 && <UnsavedTranscripts />}
      {failure && (
        <TranscriptionFailure
          failure={failure}
          retryDisabled={busy || !file}
          onRetry={() => file && transcribe(file)}
          onDismiss={clearTranscriptionFailure}
        />
      )}
    </>
  );
}

interface TranscriptionFailureProps {
  failure: Failure;
  /**
   * True while a job runs, and also when no file is held, as there would be nothing to send.
   */
  retryDisabled: boolean;
  onRetry: () => void;
  onDismiss: () => void;
}

/** The recording is still at hand: it can be tried again, also in the other mode. */
export function TranscriptionFailure({ failure, retryDisabled, onRetry, onDismiss }: TranscriptionFailureProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  const { detail, guidance, topic, wordless, rough } = failure;
  // The mode chosen now, not the one that failed. Switching it after a failure changes the set-up
  // link here and what a retry runs with.
  const mode = modeStore.use();
  // Being wordless softens the tone to a warning and adds the link to set up a model. Guidance,
  // the recommended recogniser and the details each appear only if the failure brings them, and
  // the link to the logs sits inside the details, so without a detail it is absent too.
  return (
    <Callout
      tone={wordless ? 'warning' : 'error'}
      title={transcriptionFailureTitle(failure)}
      actions={
        <>
          <FailureAction topic={topic} />
          {wordless && <SetUpLink family={modelFamily(mode, rough)} />}
          <Button variant="outline" size="sm" disabled={retryDisabled} onClick={onRetry}>
            {t('backend.retry')}
          </Button>
          <IconTool label={t('common.dismiss')} onClick={onDismiss}>
            <X />
          </IconTool>
        </>
      }
    >
      {guidance && <p>{guidance}</p>}
      {rough && <RecommendedRecogniser />}
      {detail && (
        <Disclosure label={t('profileIdentity.details')} size="xs">
          <pre dir="auto" className="max-h-40 overflow-y-auto pt-1 font-mono text-xs whitespace-pre-wrap">
            {detail}
          </pre>
          {hasPage(LOGS) && (
            <Button variant="link" size="sm" render={<PageLink to={LOGS} />}>
              {t('settings.logs')}
            </Button>
          )}
        </Disclosure>
      )}
    </Callout>
  );
}

/** Finished texts that the history had no room for. */
function UnsavedTranscripts() {
  const { t } = useTranslation();
  // The caller mounts this only while the list has entries, so the copied text is never made from
  // an empty one.
  const { unsaved } = useTranscriptionJob();
  // Copying joins the preferred text of each transcript with a blank line between them: 'One' and
  // 'Two' become 'One', an empty line, 'Two'. Export and retry take the whole list as well; no
  // transcript can be picked out alone.
  return (
    <Callout
      tone="error"
      title={t('transcriptions.not_saved')}
      actions={
        <>
          <CopyButton text={unsaved.map(preferredTranscript).join('\n\n')} variant="outline" />
          <Button variant="outline" size="sm" onClick={() => void exportTranscripts(unsaved)}>
            <Download aria-hidden />
            {t('transcriptions.export')}
          </Button>
          <Button variant="outline" size="sm" onClick={saveUnsaved}>
            {t('backend.retry')}
          </Button>
          <IconTool label={t('common.dismiss')} onClick={dropUnsaved}>
            <X />
          </IconTool>
        </>
      }
    />
  );
}
