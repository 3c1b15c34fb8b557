/*
 * Makes a sound from a description and a length, and shows it in a card to play and save.
 * `SoundEffects` holds the input, the result and the failure in its own state, so they are gone
 * once it unmounts, while the status query supplies the limits, the default length and whether the
 * engine can run. `generate` passes its work to `useOneRequest`, and that work returns a function
 * in which the outcome is written to the state. A missing engine locks only the run button; the
 * form can still be filled in.
 */
import { AudioLines } from 'lucide-react';
import { useId, useState } from 'react';
import { firstReason } from '#page/components/disabled-reason.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { SaveAudioButton } from '#page/components/media/save-audio-button.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { EngineInstall } from '#page/components/models/engine-install.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Field, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { Slider } from '#page/components/ui/slider.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { apiPath } from '#page/lib/api/urls.ts';
import type { PublicFailure } from '#page/lib/failure/public-failure.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import type { SfxResult, SfxStatus } from '#shared/wire/takes.ts';
import { GIB } from '#shared/utils/sizes.ts';
import { ResultCard } from '../result-card.tsx';
import { RunButton } from '../run-button.tsx';
import { ToolFoot, ToolFrame } from '../tool-frame.tsx';
import { generateSfx, limitsOf, SFX_ENGINE, sfxFailure, sfxReason, useSfxStatus } from './sfx-requests.ts';
import { figure } from '#page/lib/format/figure.ts';

/** Makes a sound of its description. */
export function SoundEffects() {
  const { t } = useTranslation();
  const { data: status, error: unknown, refetch } = useSfxStatus();
  const [prompt, setPrompt] = useState('');
  // Stays undefined until the slider is moved, so that the default from the backend can still take
  // effect when the status arrives.
  const [chosen, setChosen] = useState<number>();
  const [result, setResult] = useState<SfxResult | null>(null);
  const [failure, setFailure] = useState<PublicFailure | null>(null);
  const { run, stop, busy } = useOneRequest(undefined, { isAwaited: true });

  const limits = limitsOf(status);
  // With nothing chosen and a default of 8 this gives 8; before the status is there it gives 10.
  const seconds = chosen ?? status?.default_seconds ?? 10;
  // The engine comes before the description, since typing wouldn't help without it. A status that
  // hasn't arrived yet isn't given as a reason; the button is locked by `!status` in that case.
  const blocked = firstReason([
    [status !== undefined && !status.available, sfxReason(status?.reason_code)],
    [!prompt.trim(), t('sfx.prompt_required')],
  ]);

  function generate(): void {
    // Repeats the conditions of the button, so that a call from elsewhere starts nothing either.
    if (!status || blocked || busy) return;
    setFailure(null);
    // Removed before the request, so that an older sound doesn't stand below the message if this
    // one fails.
    setResult(null);
    run(async (signal) => {
      try {
        const made = await generateSfx(prompt.trim(), seconds, signal);
        // The new sound also makes the history out of date, so its queries are marked to be
        // fetched again.
        return () => {
          setResult(made);
          void queryClient.invalidateQueries({ queryKey: queryKeys.history });
        };
      } catch (error) {
        // Cancelling ends in an error too. Throwing here keeps it from being shown as a sound that
        // failed.
        signal.throwIfAborted();
        // Returned and not thrown, because this component shows its own `failure`, with a reason
        // and a hint, and doesn't read the one that `useOneRequest` keeps.
        return () => setFailure(sfxFailure(error, limits));
      }
    });
  }
  return (
    <ToolFrame title={t('sfx.title')}>
      {unknown && !status && (
        <PipelineFailure fallback={describeError(unknown)} action={<RetryButton size="sm" onClick={refetch} />} />
      )}
      {status && <Availability status={status} />}
      <div className="grid grid-cols-[minmax(0,1fr)] gap-6">
        <Field>
          <FieldLabel>{t('sfx.prompt_label')}</FieldLabel>
          <FieldTextarea
            dir="auto"
            rows={3}
            placeholder={t('sfx.prompt_placeholder')}
            maxLength={status?.max_prompt_chars}
            value={prompt}
            disabled={busy}
            onValueChange={(text) => {
              setPrompt(text);
              // The sound shown was made from the earlier description, so the first change to the
              // text takes it away.
              setResult(null);
            }}
          />
        </Field>
        <Duration
          value={seconds}
          limits={limits}
          disabled={busy}
          onChange={(value) => {
            setChosen(value);
            // The same goes for the length: a sound of 5 seconds would otherwise stay below a
            // slider set to 12.
            setResult(null);
          }}
        />
      </div>
      {failure && <PipelineFailure failure={failure} fallback={t('sfx.failed')} onDismiss={() => setFailure(null)} />}
      <ToolFoot>
        {busy && (
          <Button variant="ghost" onClick={stop}>
            {t('common.cancel')}
          </Button>
        )}
        <RunButton
          label={t('sfx.generate')}
          busy={busy}
          busyLabel={t('sfx.generating')}
          disabled={!status || blocked !== null}
          reason={blocked}
          onClick={generate}
        />
      </ToolFoot>
      {result && (
        <ResultCard
          icon={<AudioLines aria-hidden />}
          title={t('sfx.result')}
          tools={<SaveAudioButton url={apiPath(result.audio_url)} suggestedName={`ondrelle-sfx-${result.id}.wav`} />}
          isNew
        >
          <WaveformPlayer src={apiPath(result.audio_url)} source="sfx-result" height={40} />
          <Contents result={result} />
        </ResultCard>
      )}
    </ToolFrame>
  );
}

/** What of the description is heard, and what isn't. */
function Contents({ result: { sounds = [], left_out = [] } }: { result: SfxResult }) {
  const { t, i18n } = useTranslation();
  // Joins the parts by the rules of the page's language. In English, three sounds become "rain,
  // wind, and thunder".
  const list = new Intl.ListFormat(i18n.language);
  return (
    <>
      {sounds.length > 0 && (
        <p className="text-muted-foreground">{t('sfx.contains', { sounds: list.format(sounds) })}</p>
      )}
      {left_out.length > 0 && (
        <output>{t('sfx.left_out', { parts: list.format(left_out.map((part) => `“${part}”`)) })}</output>
      )}
    </>
  );
}

/** Says what keeps sounds from being made on this machine, and offers the download. */
function Availability({ status }: { status: SfxStatus }) {
  const { t } = useTranslation();
  const { available, supported, installed, reason_code, download_bytes = 0, license = '' } = status;
  // The order of the checks matters. An unsupported machine comes first, because no download would
  // help there, and this is the one case without an install button.
  if (!supported)
    return (
      <Callout tone="warning" title={t('sfx.unsupported_title')}>
        {sfxReason(reason_code)}
      </Callout>
    );
  if (available) return null;
  // Present but not usable, so only a repair is offered, under the reason the backend gives.
  if (installed)
    return (
      <Callout tone="warning" title={sfxReason(reason_code)} actions={<EngineInstall id={SFX_ENGINE} repairOnly />} />
    );
  // What is left is a machine that could run the engine but doesn't have it, so the size and
  // licence are told before the download.
  return (
    <Callout tone="warning" title={t('sfx.install_title')} actions={<EngineInstall id={SFX_ENGINE} />}>
      {t('sfx.install_hint', { size: figure(download_bytes / GIB, 1), license })}
    </Callout>
  );
}

interface DurationProps {
  value: number;
  limits: { min: number; max: number };
  disabled: boolean;
  onChange: (seconds: number) => void;
}

function Duration({ value, limits: { min, max }, disabled, onChange }: DurationProps) {
  const { t } = useTranslation();
  // Ties the visible text to the slider's thumb, so a screen reader names it by the length shown.
  // `useId` keeps the id unique on the page.
  const label = useId();
  // The slider may report a single number or a list. Wrapping and flattening handles both: 7
  // becomes `[7]` and `[7]` becomes `[[7]]`, then `[7]`, and the first entry is 7 either way. An
  // empty list leaves the value as it was.
  return (
    <div className="grid gap-2">
      <span id={label} className="font-medium tabular-nums">
        {t('sfx.duration', { seconds: value })}
      </span>
      <Slider
        value={[value]}
        min={min}
        max={max}
        step={1}
        disabled={disabled}
        thumbProps={{ 'aria-labelledby': label }}
        onValueChange={(values) => onChange([values].flat()[0] ?? value)}
      />
    </div>
  );
}
