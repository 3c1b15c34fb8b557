/*
 * Builds the rows of an engine family: one for each engine with the models linked to it, and one
 * for a model that no engine claims. A single linked model shares the engine's row, with its
 * licence, download and failure; several get lines of their own in the body. Much hangs on whether
 * the engine is available: if so, it can be selected and perhaps repaired, otherwise the row says
 * what is in the way and offers a way past it. Rows are derived from the context, and clicks go to
 * its selection and model operations.
 */
import type { ReactNode } from 'react';
import {
  AUDIOCPP_DOTS_ENGINE,
  AUDIOCPP_ENGINE,
  GGUF_ENGINE,
  ISOLATED_WHISPER_ENGINE,
  WHISPER_ENGINE,
} from '#shared/utils/models-and-engines.ts';
import { EngineInstall } from '#page/components/models/engine-install.tsx';
import type { Translate } from '#page/i18n/index.ts';
import { announceModelLicenceRequired } from '#page/lib/models/model-licence.ts';
import { selectableAsrModel } from '#page/lib/models/catalogue.ts';
import type { EngineBackend, EngineFamilyState } from '#shared/wire/engines.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { modelSearchText, type FamilyListItem } from '../families/family-list-item.ts';
import type { EngineSelect } from '../families/use-selection.ts';
import { ActiveBadge, RecommendedBadge, StatusBadge } from '../rows/badges.tsx';
import { DeviceChip } from '../rows/device-chip.tsx';
import { ModelActions } from '../rows/model-actions.tsx';
import { modelAnchor, modelFamilyItem, ModelLine } from '../rows/model-line.tsx';
import { ModelFailure, ModelGatedAccess } from '../rows/model-notices.tsx';
import { describeJob, type ModelOps } from '../rows/model-ops.ts';
import { RowControls } from '../rows/row-lines.tsx';
import { SelectButton } from '../rows/select-button.tsx';
import { openTerms } from '../terms/acceptable-model.ts';
import { licensedEngine } from '../terms/engine-licences.ts';
import { EngineLicense } from '../terms/engine-license.tsx';
import { licenceOf } from '../terms/model-license-dialog.tsx';
import { ModelLicense } from '../terms/model-license.tsx';
import { EngineDetails } from './engine-details.tsx';
import { EngineHealth } from './engine-health.tsx';
import { GgufQuantPicker } from './gguf-quant-picker.tsx';
import { GgufSelfTest } from './gguf-self-test.tsx';
import { LocalModelPath } from './local-model-path.tsx';
import { activeModelName, linkedModels, modelChoice, type EngineFamily } from './model-choice.ts';
import { AudioCppRuntimeInstall } from './runtime-install.tsx';
import { asrSetupHint, engineUnavailableReason, neverRuns } from './setup-guidance.ts';

/** What all rows of a family go by. */
export interface FamilyContext {
  family: EngineFamily;
  state: EngineFamilyState;
  /** The family's models of the catalogue. */
  models: readonly CatalogueModel[];
  /** All models: one of another family may do this one's work. */
  catalogue: readonly CatalogueModel[];
  ops: ModelOps;
  /**
   * Rows only start a selection and wait for it. Its failure belongs to the list, which shows it
   * in the footer.
   */
  selection: Pick<EngineSelect, 'busy' | 'select'>;
  t: Translate;
}

/**
 * Both need the same runtime, so setupControl offers them the same install control once terms and
 * one-click installation are ruled out.
 */
const AUDIOCPP_TTS_ENGINES: ReadonlySet<string> = new Set([AUDIOCPP_ENGINE, AUDIOCPP_DOTS_ENGINE]);

/**
 * Recognition hints are worked out with the translator; for speech, the engine's own install_hint
 * is shown as it came.
 */
const setupHint = ({ family, t }: FamilyContext, engine: EngineBackend) =>
  family === 'asr' ? asrSetupHint(engine, t) : engine.install_hint;

/**
 * Falsy if nothing is left to accept, otherwise the id for the licence dialog. It also decides
 * whether a model's download is offered and whether the row may be folded.
 */
const termsToAccept = ({ id, license_required, license_accepted }: EngineBackend) =>
  licensedEngine(id, license_required, license_accepted);

/** The line below an engine's name: why it can't run, what it runs now, or what it is good for. */
export function engineSummary(ctx: FamilyContext, engine: EngineBackend): string | undefined {
  const { state, catalogue, t } = ctx;
  const { id, display_name = id, available, hint, reason, local_install_required } = engine;
  if (!available) {
    if (local_install_required) return t('engines.localInstallRequired');
    // An empty text gives way to the next one, too: first the reason, then the setup hint, then
    // the general hint.
    return engineUnavailableReason(reason, t) || setupHint(ctx, engine) || hint;
  }
  // Only the engine in use is asked for its model. Any other has none here and shows its hint.
  const model = id === state.active ? activeModelName(state, engine, catalogue) : undefined;
  // Many engines have one model, which bears their name.
  return model === display_name ? hint : model || hint;
}

/** What gets an engine to run, or mends it. */
function setupControl({ ops }: FamilyContext, engine: EngineBackend, model: CatalogueModel | undefined): ReactNode {
  const { id, display_name = id, available, one_click_install } = engine;
  // The order of the cases matters. An engine that runs gets at most a repair; one with open terms
  // must have them accepted before any installation is offered, even a one-click one.
  if (available) return one_click_install && <EngineInstall id={id} repairOnly />;
  const terms = termsToAccept(engine);
  if (terms)
    return (
      <EngineLicense
        id={terms}
        name={display_name}
        onAccepted={() => {
          // Without a single linked model there is nothing to go on with. With one-click
          // installation, the download is not started here, as that button brings it along; the
          // model's terms are merely asked for now.
          if (!model) return;
          // The download asks for the model's terms itself, and goes on once they are accepted.
          if (!model.installed && !one_click_install) void ops.install(model.repo_id);
          else announceModelLicenceRequired({ code: 'model_licence_required', models: openTerms(model) });
        }}
      />
    );
  // One click fetches the engine and its missing model together. With no linked model or several,
  // model is undefined and the engine is installed alone.
  if (one_click_install)
    return (
      <EngineInstall id={id} alongside={model && !model.installed ? () => ops.install(model.repo_id) : undefined} />
    );
  return AUDIOCPP_TTS_ENGINES.has(id) && <AudioCppRuntimeInstall />;
}

function engineDetail(ctx: FamilyContext, engine: EngineBackend): string | undefined {
  const { available, routing_status, routing_reason, local_install_required, setup_snippet, docs_url } = engine;
  // Running on the CPU as a fallback deserves a visible line. With any other routing, the reason
  // is at most in the title of the device chip.
  if (available) return routing_status === 'cpu_fallback' ? routing_reason : undefined;
  // Each of these already has its place: the summary names the local install, and the snippet and
  // the link are shown by the details themselves.
  if (local_install_required || setup_snippet || docs_url) return undefined;
  const hint = setupHint(ctx, engine);
  // The row above already says it, and in full while it is unfolded.
  return hint === engineSummary(ctx, engine) ? undefined : hint;
}

/**
 * Models get lines here from two upwards, since a single one is part of the row. The details
 * follow in either case, because the health check is among their tools for every engine.
 */
function engineBody(ctx: FamilyContext, engine: EngineBackend, linked: readonly CatalogueModel[]): ReactNode {
  const { family, state, ops, selection } = ctx;
  const { id, available, setup_snippet, docs_url } = engine;
  return (
    <>
      {linked.length > 1 &&
        linked.map((model) => {
          // How this engine is told to use the model. Without a choice, the line has no select
          // button and can't be marked as active.
          const choice = modelChoice(family, engine, model);
          // The state may name the model by any of the choice's keys. The engine has to match as
          // well, or a model linked to two engines could be marked under both.
          const active = id === state.active && choice?.keys.includes(state.active_model ?? '') === true;
          return (
            <ModelLine
              key={model.repo_id}
              model={model}
              ops={ops}
              active={active}
              anchorId={`engine-${id}-${modelAnchor(model.repo_id)}`}
              select={
                choice &&
                available && (
                  <SelectButton
                    active={active}
                    disabled={selection.busy}
                    onSelect={() => void selection.select(id, choice.id)}
                  />
                )
              }
            />
          );
        })}
      <EngineDetails
        detail={engineDetail(ctx, engine)}
        snippet={available ? undefined : setup_snippet}
        docsUrl={docs_url}
        tools={
          <>
            {id === GGUF_ENGINE && available && (
              <>
                <GgufQuantPicker />
                <GgufSelfTest />
              </>
            )}
            {family === 'tts' && !neverRuns(engine.reason) && <LocalModelPath engineId={id} />}
            <EngineHealth {...engine} />
          </>
        }
      />
    </>
  );
}

/** Whether its models are the ones to begin with, as long as there is none for any engine. */
const isFirstStep = ({ state, models }: FamilyContext, engine: EngineBackend) =>
  !models.some(({ installed }) => installed) &&
  engine === state.backends.find((one) => linkedModels(one, models).some(({ curated }) => curated));

/** An engine, with the models that it runs. With a single one, the row is the model's, too. */
export function engineItem(ctx: FamilyContext, engine: EngineBackend): FamilyListItem {
  // The engine must be the very object from state.backends: isFirstStep compares by identity, and
  // a copy would never count as the first step.
  const { state, models, ops, selection, t } = ctx;
  const { id, display_name = id, available, reason, hint, routing_status, routing_reason } = engine;
  const active = id === state.active;
  const linked = linkedModels(engine, models);
  // With no linked model or several, this is undefined, and the row keeps to the engine's own
  // controls.
  const single = linked.length === 1 ? linked[0] : undefined;
  const info = single && describeJob(single, ops);
  // A download that was started from elsewhere shows only there, and so does its failure.
  const busy = linked.some((model) => {
    // One model that is downloading or has failed is enough to open the row. That applies from two
    // models upwards; a single one shows its state in the row anyway.
    const { downloading, failed } = describeJob(model, ops);
    return downloading || failed;
  });
  // Names no model, unlike the lines in the body. The button is placed once: in the model's
  // actions if the single model is installed, otherwise in controls of its own.
  const select = available && (
    <SelectButton active={active} disabled={selection.busy} onSelect={() => void selection.select(id)} />
  );
  // A row is folded if the engine can't run, has neither one-click installation nor open terms,
  // and either never runs here or has linked models that are all unsupported. The check on the
  // length is needed because every() is true for an empty list: an engine without models would be
  // folded, too. A single model's own download is held back while terms or a one-click
  // installation come first.
  return {
    key: `engine:${id}`,
    anchorId: `engine-${id}`,
    name: display_name,
    summary: engineSummary(ctx, engine),
    badges: (
      <>
        {active && <ActiveBadge />}
        {linked.some(({ curated }) => curated) && <RecommendedBadge />}
        {single && <ModelLicense {...licenceOf(single)} />}
        {!available && (
          <StatusBadge tone="muted" title={engineUnavailableReason(reason, t)}>
            {t('modelSettings.unavailable')}
          </StatusBadge>
        )}
      </>
    ),
    meta: (
      <>
        {linked.length > 1 && (
          <span>
            {t('modelSettings.modelsInstalled', {
              installed: linked.filter(({ installed }) => installed).length,
              count: linked.length,
            })}
          </span>
        )}
        <DeviceChip
          device={engine.effective_device}
          title={routing_status === 'unknown' ? t('common.unknown') : routing_reason || routing_status}
        />
      </>
    ),
    actions: (
      <>
        <RowControls>{setupControl(ctx, engine, single)}</RowControls>
        {single && info && (
          <ModelActions
            model={single}
            ops={ops}
            info={info}
            select={single.installed && select}
            installable={available || !(engine.one_click_install || termsToAccept(engine) || neverRuns(reason))}
          />
        )}
        {!single?.installed && <RowControls>{select}</RowControls>}
      </>
    ),
    notices: single && info && ((single.gated && !single.installed) || info.failed) && (
      <>
        <ModelGatedAccess model={single} ops={ops} info={info} />
        <ModelFailure model={single} ops={ops} info={info} />
      </>
    ),
    body: engineBody(ctx, engine, linked),
    defaultOpen: (active || busy || isFirstStep(ctx, engine)) && linked.length > 1,
    search: [display_name, id, hint, reason],
    childSearch: linked.flatMap(modelSearchText),
    rank: { active, ready: available, recommended: linked.some(({ curated, required }) => curated || required) },
    folded:
      !available &&
      !engine.one_click_install &&
      !termsToAccept(engine) &&
      (neverRuns(reason) || (linked.length > 0 && linked.every(({ supported }) => supported === false))),
  };
}

/** A model that no engine of the family runs. Some can still be given to the engine for recordings. */
export function standaloneItem(
  { family, state, ops, selection }: FamilyContext,
  model: CatalogueModel,
): FamilyListItem {
  // Compared with the state's model alone, whatever engine is active, as the model has no engine
  // row to go by.
  const active = state.active_model === model.repo_id;
  // Keeps the isolated engine if that is the one in use. From any other engine, or from none,
  // choosing the model switches to the plain one.
  const engine = state.active === ISOLATED_WHISPER_ENGINE ? ISOLATED_WHISPER_ENGINE : WHISPER_ENGINE;
  // For speech, and for recognition models that can't be selected, select is false and the row
  // gets no button.
  return modelFamilyItem({
    model,
    ops,
    active,
    select: family === 'asr' && selectableAsrModel(model.repo_id) && (
      <SelectButton
        active={active}
        disabled={selection.busy}
        onSelect={() => void selection.select(engine, model.repo_id)}
      />
    ),
  });
}
