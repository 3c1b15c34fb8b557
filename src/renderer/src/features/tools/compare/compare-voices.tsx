/*
 * Puts a shared sentence field above two sides, each with a voice and its take, and starts the run
 * that speaks both. The sentence and the chosen ids live in the comparison store, the voices are
 * looked up from the profiles on each render, and useComparisonRun makes the takes and writes
 * their addresses back to the store, where the sides find them. While a run is busy the field and
 * both sides are locked.
 */
import { AlignLeft } from 'lucide-react';
import { useId } from 'react';
import { firstReason } from '#page/components/disabled-reason.tsx';
import { EngineNotice } from '#page/components/models/engine-notice.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { ScriptField } from '#page/components/script-field.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { RunButton } from '../run-button.tsx';
import { ToolFoot, ToolFrame } from '../tool-frame.tsx';
import { ComparisonSide } from './comparison-side.tsx';
import { setComparison, useComparison } from './comparison-state.ts';
import { comparisonVoices } from './comparison-voices.ts';
import { useComparisonRun } from './use-comparison-run.ts';

/** Two voices say the same sentence, to hear which one suits. */
export function CompareVoices() {
  const { t } = useTranslation();
  const label = useId();
  const { text, voices: chosen } = useComparison();
  // Until the profiles have arrived the list is empty, and only the ready-made descriptions can be
  // chosen.
  const { data: profiles = [] } = useProfiles();
  const readiness = useTtsReadiness();
  // A failure of null means none. An empty string is a failure without words of its own, and the
  // general message is shown for it.
  const run = useComparisonRun();

  const voices = comparisonVoices(profiles, t);
  // The store holds ids, not voices. An empty id, or one whose profile is gone, finds nothing and
  // leaves that side undefined, which blocks the run below.
  const [a, b] = chosen.map((id) => voices.find((voice) => voice.id === id));
  // The engine is listed first, then the text, then the voices, since a sentence or voice is of
  // little use without an engine.
  const reason = firstReason([
    [readiness === 'engine', t('engines.none_ready_title')],
    [!text.trim(), t('disabledReason.text_required')],
    [!a || !b, t('disabledReason.voices_required')],
  ]);
  // Readiness is checked beside the reason because some states, such as loading, block the button
  // without giving one; the loading text is shown separately.
  const blocked = reason !== null || readiness !== null;
  return (
    <ToolFrame title={t('compare.title')}>
      <div className="grid grid-cols-[minmax(0,1fr)] gap-2">
        <SectionLabel id={label}>
          <AlignLeft aria-hidden className="turns" />
          {t('compare.test_phrase')}
        </SectionLabel>
        <ScriptField
          aria-labelledby={label}
          className="min-h-16"
          placeholder={t('compare.test_phrase_placeholder')}
          value={text}
          disabled={run.busy}
          onChange={({ currentTarget }) => setComparison('text', currentTarget.value)}
        />
      </div>
      <div className="grid gap-8 @lg:grid-cols-2">
        <ComparisonSide side={0} voices={voices} voice={a} busy={run.busy} />
        <ComparisonSide side={1} voices={voices} voice={b} busy={run.busy} />
      </div>
      {readiness === 'engine' && <EngineNotice operation="compare" compact />}
      {readiness === 'loading' && <output className="text-muted-foreground">{t('preferences.loading')}</output>}
      {run.failure !== null && (
        <PipelineFailure fallback={run.failure || t('profileIdentity.generation_failed')} onDismiss={run.dismiss} />
      )}
      <ToolFoot>
        <RunButton
          label={t('compare.compare_btn')}
          busy={run.busy}
          busyLabel={t(run.side === 0 ? 'compare.generating_voice_a' : 'compare.generating_voice_b')}
          disabled={blocked}
          reason={reason}
          onClick={() => a && b && run.start([a, b])}
        />
      </ToolFoot>
    </ToolFrame>
  );
}
