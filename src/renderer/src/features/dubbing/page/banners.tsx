/*
 * Shows what stands in the way of a dub: a banner for a step that was cut off, and a card for an
 * error. Both read the dub session, and a missing speech recognition model decides between them:
 * it changes the banner's buttons and silences the card, so the same trouble isn't told twice.
 * From the banner, a step can be resumed, cancelled or given another file. The card turns stored
 * error codes into messages, and can lead to the line concerned or offer to run lines again.
 */
import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinFacts, joinList } from '#page/i18n/joined.ts';
import { useState } from 'react';
import { AgentFixButton } from '#page/components/agent-fix-button.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import type { DubRecovery, DubSession } from '#page/lib/dubbing/session-fields.ts';
import { dismissDubError } from '#page/lib/dubbing/session-settings.ts';
import { cancelDub, resumeDub } from '#page/lib/dubbing/steps/stop.ts';
import { selectEngine } from '#page/lib/engines/select-engine.ts';
import { selectableAsrModel, useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { toast } from '#page/lib/toast.ts';
import { WHISPER_ENGINE } from '#shared/utils/models-and-engines.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { selectLine } from '../view/shown-lines.ts';
import { linesAgain } from './intake.ts';
import { useDubView } from '../view/dub-view.ts';

/**
 * `satisfies` makes the type checker demand a label for each kind of recovery, while `as const`
 * keeps the keys as exact strings rather than plain `string`.
 */
const WHAT_WAS_CUT_OFF = {
  transcribing: 'dub.retry_transcription',
  generating: 'dub_workflow.generating_dub',
  preparing: 'dub.prep_preparing',
} as const satisfies Record<DubRecovery, string>;

/**
 * Handed to the agent button, which appears only when the model is missing and the catalogue
 * offers no installed one to use instead.
 */
const AGENT_REQUEST =
  "Restore local ASR readiness for this Dubbing job. Install and activate the best supported Faster-Whisper model through Ondrelle's setup interfaces, preserve the prepared media, and leave transcription ready to retry.";

/**
 * The strict comparison leaves out models whose `installed` state is absent or unknown, not just
 * those marked false.
 */
const recognises = ({ repo_id, installed }: CatalogueModel) => installed === true && selectableAsrModel(repo_id);

/** A step that was cut off can go on, or be let go of. */
export function RecoveryBanner({
  recovery,
  onResume,
  onChangeFile,
}: {
  recovery: DubRecovery;
  /**
   * Offered only while no model is missing; otherwise resuming goes through `recogniseWith`, which
   * picks a model first.
   */
  onResume: () => void;
  onChangeFile: () => void;
}) {
  const { t, i18n } = useTranslation();
  const { hasPage } = usePages();
  const modelMissing = useDub(({ asrModelMissing }) => asrModelMissing !== null);
  // Joined into one string inside the selector: strings compare by value, whereas a mapped array
  // would be a new object on every read. A session without `languagesLeft` counts as having none.
  const left = useDub(({ languagesLeft = [] }) =>
    joinList(languagesLeft.map(({ lang }) => languageLabel(lang, i18n.language))),
  );
  const { data: catalogue } = useModelCatalogue();
  // The first suitable model in the catalogue's order. Until the catalogue has loaded this is
  // undefined, so the banner shows the ways to get a model rather than the button to use one.
  const model = modelMissing ? catalogue?.models.find(recognises) : undefined;
  const [switching, setSwitching] = useState(false);

  // The engine must be selected before the dub resumes, so that the transcription finds a model.
  // If selecting fails, resuming is skipped and the error is shown as a toast. The button is
  // released in either case, so another try is possible.
  async function recogniseWith({ repo_id }: CatalogueModel) {
    setSwitching(true);
    try {
      await selectEngine('asr', WHISPER_ENGINE, repo_id);
      await resumeDub();
    } catch (error) {
      toast.error(describeError(error));
    } finally {
      setSwitching(false);
    }
  }
  return (
    <Callout
      tone="warning"
      title={modelMissing ? t('asr_missing.message') : t('dub.pipeline')}
      actions={
        <>
          {model && (
            <Button disabled={switching} aria-busy={switching} onClick={() => void recogniseWith(model)}>
              {switching && <Spinner />}
              {t('asr_missing.use', { label: model.label })}
            </Button>
          )}
          {modelMissing && !model && hasPage('/settings/models/asr') && (
            <Button render={<PageLink to="/settings/models/asr" />}>{t('transcriptions.better_model')}</Button>
          )}
          {modelMissing && !model && <AgentFixButton request={AGENT_REQUEST} />}
          {!modelMissing && (
            <Button onClick={onResume}>{t(recovery === 'transcribing' ? 'common.retry' : 'common.resume')}</Button>
          )}
          <Button variant="outline" onClick={() => void cancelDub()}>
            {t('common.cancel')}
          </Button>
          <Button variant="outline" onClick={onChangeFile}>
            {t('dub.change_file')}
          </Button>
        </>
      }
    >
      <p className="text-muted-foreground">
        {joinFacts([
          model ? model.label : t(WHAT_WAS_CUT_OFF[recovery]),
          model && t('asr_missing.installed'),
          left && `${t('dub.manage_languages')}: ${left}`,
        ])}
      </p>
    </Callout>
  );
}

/** Codes that steps leave in the session in place of a message. The last one is how older versions stored it. */
const MESSAGES: Readonly<Record<string, () => string>> = {
  // Each entry is a function, so the message is looked up when the card is drawn, in the language
  // set at that time, and not once when the module loads.
  Cancelled: () => tr('dub_workflow.cancelled_elsewhere'),
  DUB_AGENT_UNAVAILABLE: () => tr('dub_workflow.cinematic_no_llm'),
  DUB_COOKIE_TOO_LARGE: () => tr('dub.cookie_size_error'),
  DUB_COOKIE_TRANSPORT: () => tr('dub.cookie_transport'),
  LOCAL_TRANSLATION_AGENT_UNAVAILABLE: () => tr('dub.no_local_agents'),
  DUB_REPLACED: () => tr('dub_workflow.replaced_elsewhere'),
  DUB_STOP_FAILED: () => tr('dub_workflow.stop_failed'),
  'Cancellation could not be confirmed': () => tr('dub_workflow.stop_failed'),
};

/** The line that the failure is about, where it names one. */
const silentLine = ({ event }: DubSession) =>
  event?.type === 'error' && event['error_code'] === 'dub_speech_missing' ? String(event['segment_id']) : null;

function LinesAgain() {
  const file = useDubView((view) => view.file);
  // `linesAgain` gives either an action or null; only whether there is one is kept here. The click
  // asks again with the session as it is then, and does nothing if the action is no longer
  // possible.
  const possible = useDub((session) => linesAgain(session, file) !== null);
  if (!possible) return null;
  return <RetryButton size="sm" onClick={() => void linesAgain(dubSession.getState(), file)?.()} />;
}

/**
 * An error that is a known code is replaced by its message, and any other text is shown as it
 * stands.
 */
export function FailureCard() {
  const { t } = useTranslation();
  // A missing recognition model belongs to the recovery banner, so the card treats it as no error.
  const error = useDub((session) => (session.asrModelMissing ? null : session.error));
  const failure = useDub((session) => session.failure);
  const lineId = useDub(silentLine);
  // Gives -1 both when the failure names no line and when the named line is no longer among the
  // segments; the button is left out in both cases. At index 4 of 12 segments, it is labelled with
  // 5 and 12.
  const index = useDub(({ segments }) => (lineId === null ? -1 : segments.findIndex(({ id }) => id === lineId)));
  const total = useDub(({ segments }) => segments.length);
  if (!error) return null;
  return (
    <PipelineFailure
      failure={failure}
      fallback={MESSAGES[error]?.() ?? error}
      onDismiss={dismissDubError}
      action={
        <>
          {lineId !== null && index >= 0 && (
            <Button variant="outline" size="sm" onClick={() => selectLine(lineId)}>
              {t('batch.seg', { current: index + 1, total })}
            </Button>
          )}
          <LinesAgain />
        </>
      }
    />
  );
}
