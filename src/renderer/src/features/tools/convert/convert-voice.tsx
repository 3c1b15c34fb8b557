/*
 * Runs the page for converting a recording or film into a saved voice. `ConvertVoice` derives from
 * the shared store, the voice profiles and the state of the engines which voices fit and whether a
 * run may start. The sections below it display this and report choices back through `takeSource`
 * and `change`, which end a request under way before they write to the store. `useConversionRun`
 * reads the store itself when it starts and puts the result there, from where it comes back to be
 * shown.
 */
import { AgentFixButton } from '#page/components/agent-fix-button.tsx';
import { NotReadyNotice } from '#page/components/models/engine-notice.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { useRecording } from '#page/components/recording/use-recording.ts';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { RunButton } from '../run-button.tsx';
import { ToolFoot, ToolFrame } from '../tool-frame.tsx';
import { ConversionOptions } from './conversion-options.tsx';
import { ConversionResult } from './conversion-result.tsx';
import { setConversion, useConversion, waitingSources } from './conversion-state.ts';
import { SourceSection } from './source-section.tsx';
import { canBeConverted, isVideoFile, voicesFor } from './sources.ts';
import { TargetSection } from './target-section.tsx';
import { useConversionRun } from './use-conversion-run.ts';
import { useConvertReadiness } from './convert-readiness.ts';

/** Has a recording, or whoever speaks in a film, heard in a saved voice. */
export function ConvertVoice() {
  const { t } = useTranslation();
  const state = useConversion();
  const { file, voice, result } = state;
  const { data: profiles = [] } = useProfiles();
  const engines = useConvertReadiness();
  const run = useConversionRun();

  const isVideo = isVideoFile(file);
  // The same rule as in `ConversionOptions`. The two have to agree, or the switch would show one
  // mode while the run used the other.
  const keepsDelivery = isVideo || state.keepDelivery;
  const voices = voicesFor(profiles, keepsDelivery);
  // Each mode needs a different ability, so choosing a film after a sound file can change `ready`
  // although no engine has changed.
  const ready = keepsDelivery ? engines.canKeepDelivery : engines.canClone;

  // A file that can't be converted is refused before the store is touched, so the earlier source
  // stays chosen. `null` skips the check and takes the source away.
  function takeSource(taken: File | null): void {
    if (taken && !canBeConverted(taken)) return run.fail(tr('clone.unsupported_audio'));
    run.reset();
    setConversion('file', taken);
  }
  // Kept among the waiting recordings first, so that it can still be found there when another file
  // takes its place as the source. A successful conversion or discarding it lets it go.
  function takeRecorded(recorded: File): void {
    waitingSources.keep(recorded);
    takeSource(recorded);
  }
  const recording = useRecording(takeRecorded, false, { draft: 'recorded-source' });
  // Lasts from the start until cleaning is over. It makes the run invalid, since the source still
  // shown is about to be replaced.
  const capturing = recording.isStarting || recording.isRecording || recording.isCleaning;
  // Looked up among all profiles and not just the fitting ones, so that a voice that doesn't fit
  // can still be named in the hint.
  const target = profiles.find(({ id }) => id === voice);
  // `includes` compares by identity, which works because `voicesFor` filters the very same
  // objects. For example, a `design` voice without any recording fits while the delivery isn't
  // kept; once a film is chosen it drops out of `voices`, stays the target, and this text says why
  // nothing can start.
  const voiceTrouble =
    target && !voices.includes(target) ? t('convert.voice_without_clip', { name: target.name }) : null;
  const valid = ready && file !== null && target !== undefined && !voiceTrouble && !capturing;

  // For choices that alter the outcome. The search text goes straight to the store instead, so
  // typing there doesn't cancel a conversion.
  const change = (...[name, value]: Parameters<typeof setConversion>) => {
    run.reset();
    setConversion(name, value);
  };
  // With profiles at hand but none that has a recording, it would be untrue to say that there are
  // no voices.
  const noVoices = keepsDelivery && profiles.length > 0 ? 'convert.keep_delivery_no_voices' : 'clone.no_profiles';
  return (
    <ToolFrame title={t('convert.convert')} description={t('convert.need_source_and_voice')}>
      <SourceSection
        file={file}
        recording={recording}
        capturing={capturing}
        onSource={takeSource}
        onRecord={() => {
          // Ended before the recording starts, so that no conversion of the old source goes on
          // beside it.
          run.reset();
          recording.start();
        }}
      />
      <TargetSection
        voices={voices}
        none={t(noVoices)}
        hint={voiceTrouble}
        value={voice}
        search={state.search}
        onSearch={(text) => setConversion('search', text)}
        onSelect={(id) => change('voice', id)}
      />
      <ConversionOptions state={state} isVideo={isVideo} busy={run.busy} onChange={change} />
      {!run.busy && <EngineState engines={engines} ready={ready} keepsDelivery={keepsDelivery} />}
      {run.failure !== null && <ConversionFailure run={run} failure={run.failure} keepsDelivery={keepsDelivery} />}
      <ToolFoot bare>
        {run.busy && (
          <Button variant="ghost" onClick={run.reset}>
            {t('common.cancel')}
          </Button>
        )}
        <RunButton
          label={t('convert.convert')}
          busy={run.busy}
          busyLabel={t('convert.converting')}
          disabled={!valid}
          reason={ready && !valid ? (voiceTrouble ?? t('convert.need_source_and_voice')) : null}
          onClick={() => target && run.start(keepsDelivery, target.name)}
        />
      </ToolFoot>
      {result && <ConversionResult key={result.id} result={result} isNew={run.hasMade} />}
    </ToolFrame>
  );
}

interface EngineStateProps {
  engines: ReturnType<typeof useConvertReadiness>;
  ready: boolean;
  keepsDelivery: boolean;
}

/** Why nothing can be converted now, with the way out. */
function EngineState({ engines: { failure, isUnknown, retry }, ready, keepsDelivery }: EngineStateProps) {
  const { t } = useTranslation();
  // Has to come before the next check: a failure is set only while there is no engine data, and
  // then `isUnknown` is true as well and would hide it.
  if (failure)
    return <PipelineFailure fallback={describeError(failure)} action={<RetryButton size="sm" onClick={retry} />} />;
  // Without engine data `ready` may be false merely because no answer has come yet, so nothing is
  // claimed to be missing.
  if (ready || isUnknown) return null;
  return (
    <NotReadyNotice
      title={t(keepsDelivery ? 'convert.keep_delivery_engine_required' : 'convert.cloning_required')}
      compact
      action={<ModelsLink family="tts" />}
    />
  );
}

function ModelsLink({ family }: { family: 'tts' | 'asr' }) {
  const { t } = useTranslation();
  return (
    <Button variant="outline" size="sm" render={<PageLink to={`/settings/models/${family}`} />}>
      {t('modelSettings.models')}
    </Button>
  );
}

/**
 * The opening words of the request to the agent, one for each mode. The reported failure is quoted
 * after them.
 */
const REPAIRS = {
  delivery:
    "Install CosyVoice 3 so Voice Conversion can keep the speaker's delivery, then keep the current source and target voice available for retry.",
  listening:
    'Restore local ASR readiness for Voice Conversion, then keep the current source and target voice available for retry.',
};
/** What the backend says is no order to the agent, however long it is. */
const LONGEST_REPORT = 500;

interface ConversionFailureProps {
  run: ReturnType<typeof useConversionRun>;
  failure: string;
  keepsDelivery: boolean;
}

function ConversionFailure({ run, failure, keepsDelivery }: ConversionFailureProps) {
  // The mode tells which model to look for: one for voice conversion under `tts`, or one for
  // listening under `asr`. It still fits the failure shown, since a change of file or option goes
  // through `run.reset`, which dismisses that failure. The report is cut to 500 characters first
  // and then quoted by `JSON.stringify`, which escapes quotes and line breaks, so the quoted text
  // can be somewhat longer.
  const repair = REPAIRS[keepsDelivery ? 'delivery' : 'listening'];
  return (
    <PipelineFailure
      fallback={failure}
      onDismiss={run.dismiss}
      action={
        run.modelMissing && (
          <>
            <ModelsLink family={keepsDelivery ? 'tts' : 'asr'} />
            <AgentFixButton
              request={`${repair} Conversion reported: ${JSON.stringify(failure.slice(0, LONGEST_REPORT))}`}
            />
          </>
        )
      }
    />
  );
}
