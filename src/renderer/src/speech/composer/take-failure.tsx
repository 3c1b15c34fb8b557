import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { ReportBug } from '#page/components/report/report-bug.tsx';
import { useTakeControls, useTakeState } from '#page/speech/generation/generation-provider.tsx';
import { AddTranscriptButton } from '#page/speech/reference/add-transcript-button.tsx';

/** Why the last take failed, until the next one begins. What the page itself has refused is no bug to report. */
export function TakeFailure() {
  const { clearError } = useTakeControls();
  const error = useTakeState((take) => take.error);
  const topic = useTakeState((take) => take.errorTopic);
  const cause = useTakeState((take) => take.cause);
  if (!error) return null;
  const remedy = topic === 'REFERENCE_STT_MISSING' && <AddTranscriptButton />;
  return (
    <PipelineFailure
      fallback={error}
      topic={topic}
      action={remedy || (cause !== null && <ReportBug error={cause} variant="ghost" />)}
      onDismiss={clearError}
    />
  );
}
