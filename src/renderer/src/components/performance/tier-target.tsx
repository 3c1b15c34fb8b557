/*
 * Tells in one line which model and engine a family's tier applies to, with the setting it
 * changes, or else what is missing and where to get it. The facts come from three sources: the
 * profile state with its selections and targets, the engines' state, and the separate selection
 * for dictation. The profile's selection goes first and the others fill its gaps, so a line can
 * appear before all of them have answered.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { useDictationSelection } from '#page/lib/dictation/dictation-selection.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import type { PerformanceProfileState } from '#shared/wire/performance.ts';
import type { ModelFamily } from '#shared/wire/models.ts';

/**
 * Names for engines that the backend's list doesn't hold; an id missing here as well is shown as
 * it is.
 */
const ENGINE_NAMES: Readonly<Record<string, string>> = {
  'faster-whisper': 'Faster-Whisper',
  'sherpa-onnx': 'Sherpa-ONNX',
  pyannote: 'pyannote',
  'audiocpp-sortformer': 'Sortformer',
  nllb: 'NLLB-200',
};

interface TierTargetProps {
  family: ModelFamily;
  state: PerformanceProfileState | undefined;
  supported: boolean;
}

/** What the tier of one family drives, or what is missing for it. */
export function TierTarget({ family, state, supported }: TierTargetProps) {
  const { t } = useTranslation();
  const engines = engineFamilyState(useEngines().data, family);
  const { data: dictation } = useDictationSelection();
  const selection = state?.selections?.[family];
  const target = state?.targets?.[family];

  const nameOf = (engine: string) =>
    engines?.backends.find(({ id }) => id === engine)?.display_name ?? ENGINE_NAMES[engine] ?? engine;

  // Dictation keeps its model in a selection of its own, so the engines' state is not asked for
  // it. The others go from the active model to the target's, and to a bare engine id if no model
  // is known.
  const fallback =
    family === 'dictation'
      ? (dictation?.model?.label ?? dictation?.model_id)
      : (engines?.active_model ?? target?.model ?? target?.engine ?? engines?.active);
  const model = selection?.label ?? selection?.model ?? selection?.engine ?? fallback;

  if (supported && model) {
    // Found apart from the model, since the model's name may come from a source that names no
    // engine.
    const engineId = selection?.engine ?? engines?.active ?? target?.engine;
    const engine = engineId && nameOf(engineId);
    const times = { asr: target?.beam_size, dictation: target?.max_active_paths, translation: target?.num_beams };
    // Families without an entry in the table have no factor; the test before the lookup is what
    // makes the cast hold.
    const factor = family in times ? times[family as keyof typeof times] : undefined;
    // Speech output counts steps, the others show a factor: a beam size of 5 reads "×5". The check
    // on factor keeps "×undefined" out of the line.
    const metric =
      family === 'tts'
        ? target?.steps && t('common.named', { action: t('clone.steps'), name: target.steps })
        : factor && `×${factor}`;
    // The engine is dropped when it reads the same as the model, as can happen when the model fell
    // back to an engine id: 'pyannote' would otherwise stand there twice.
    return (
      <p className="text-xs wrap-anywhere text-muted-foreground">
        {joinFacts([model, engine !== model && engine, metric])}
      </p>
    );
  }
  // Also reached by a supported family for which no source names a model. If the target names an
  // engine, that is what the text asks for.
  return (
    <p className="text-xs text-muted-foreground">
      {target?.engine
        ? t('performanceProfile.requiresEngine', { engine: nameOf(target.engine) })
        : t('performanceProfile.noTarget')}{' '}
      <PageLink to={`/settings/models/${family}`} className="rounded-sm text-primary-ink underline underline-offset-2">
        {t('modelSettings.models')}
      </PageLink>
    </p>
  );
}
