/*
 * Builds the list row for one translation engine: name, summary, badges, actions, notices, search
 * words and rank. The plain function `translationItem` derives the facts from the engine and its
 * first model, and small components draw the parts that need hooks of their own. Whether the
 * engine is ready decides most of it: the summary, the unavailable badge, the select button and
 * whether the row is folded. Nothing is stored here; installing and selecting go back to the owner
 * through callbacks.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { translationEngineReady } from '#page/lib/engines/translation-engines.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { TranslationEngine } from '#shared/wire/engines.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { modelSearchText, type FamilyListItem } from '../families/family-list-item.ts';
import { engineUnavailableReason, neverRuns } from '../engines/setup-guidance.ts';
import { ActiveBadge, RecommendedBadge, StatusBadge } from '../rows/badges.tsx';
import { ModelActions } from '../rows/model-actions.tsx';
import { ModelFailure, ModelGatedAccess } from '../rows/model-notices.tsx';
import { describeJob, type ModelOps } from '../rows/model-ops.ts';
import { RowControls } from '../rows/row-lines.tsx';
import { SelectButton } from '../rows/select-button.tsx';
import { licenceOf } from '../terms/model-license-dialog.tsx';
import { ModelLicense } from '../terms/model-license.tsx';

/**
 * Everything the row needs from its owner. The same object is spread on to the action components,
 * so a field added here reaches them too.
 */
interface EngineItemOptions {
  engine: TranslationEngine;
  /** Those that it runs. */
  models: readonly CatalogueModel[];
  /**
   * Shared by the rows: the state of a model's job is looked up in it by `describeJob`, and the
   * model's buttons and notices work through it.
   */
  ops: ModelOps;
  active: boolean;
  /** Nothing can be installed into the backend. */
  sandboxed: boolean;
  /** An engine is being chosen or installed. */
  busy: boolean;
  /** This one. */
  installing: boolean;
  onInstall: () => void;
  onSelect: () => void;
  category: string;
  t: Translate;
}

/** The row of an engine that translates, with the first of its models. */
export function translationItem(options: EngineItemOptions): FamilyListItem {
  const { engine, models, ops, active, category, t } = options;
  // Undefined for an engine without models, such as one that needs none on this machine. Further
  // models get no controls in this row, but their search words are still included through
  // `childSearch`.
  const [model] = models;
  // Whether the engine can be chosen now. That is separate from `active`: an active engine that
  // isn't ready keeps its active badge and gets the unavailable one as well.
  const ready = translationEngineReady(engine);
  const info = model && describeJob(model, ops);
  const recommended = model?.curated === true;
  // Used in the summary only if the engine isn't ready; a ready one tells how it was configured
  // instead.
  const reason = engineUnavailableReason(engine.availability_reason, t);
  // Notices need a model, and then either gated access that is still to be obtained before
  // installing or a failed job. The row is folded only if the engine isn't ready and its reason
  // says that it never runs here, so one that merely lacks a package stays in view.
  return {
    key: `translation:${engine.id}`,
    anchorId: `translation-${engine.id}`,
    name: engine.display_name,
    summary: joinFacts([category, ready ? engine.configured_via : reason]),
    badges: (
      <>
        {active && <ActiveBadge />}
        {recommended && <RecommendedBadge />}
        {model && <ModelLicense {...licenceOf(model)} dependencies={undefined} />}
        {!ready && <Unavailable />}
      </>
    ),
    actions: <EngineActions {...options} ready={ready} />,
    notices: model && info && ((model.gated && !model.installed) || info.failed) && (
      <>
        <ModelGatedAccess model={model} ops={ops} info={info} />
        <ModelFailure model={model} ops={ops} info={info} />
      </>
    ),
    search: [engine.display_name, engine.id, engine.availability_reason],
    childSearch: models.flatMap(modelSearchText),
    rank: { active, ready, recommended },
    folded: !ready && neverRuns(engine.availability_reason),
  };
}

function Unavailable() {
  const { t } = useTranslation();
  return <StatusBadge tone="muted">{t('modelSettings.unavailable')}</StatusBadge>;
}

/**
 * Places the select button at most once. Without a model it stands beside the install and set-up
 * controls; with an installed model it goes into the model's actions; with a model that isn't
 * installed it follows them in a line of its own.
 */
function EngineActions(options: EngineItemOptions & { ready: boolean }) {
  const { engine, models, ops, active, busy, ready, onSelect } = options;
  const [model] = models;
  // False for an engine that isn't ready, which React draws as nothing in whichever place it ends
  // up.
  const select = ready && <SelectButton active={active} disabled={busy} onSelect={onSelect} />;
  return (
    <>
      <RowControls>
        <InstallButton {...options} />
        <SetUpLink engine={engine} />
        {!model && select}
      </RowControls>
      {model && (
        <ModelActions
          model={model}
          ops={ops}
          info={describeJob(model, ops)}
          select={model.installed && select}
          installable={!neverRuns(engine.availability_reason)}
        />
      )}
      {model && !model.installed && select && <RowControls className="ms-0">{select}</RowControls>}
    </>
  );
}

function InstallButton({ engine, sandboxed, busy, installing, onInstall }: EngineItemOptions) {
  const { t } = useTranslation();
  // Offered only where there is a package to install, it isn't there yet, and the backend can take
  // it. While any engine is being chosen or installed the button is disabled, but only the engine
  // concerned shows the spinner.
  if (engine.installed || sandboxed || !engine.pip_package) return null;
  return (
    <Button variant="outline" size="xs" disabled={busy} aria-busy={installing} onClick={onInstall}>
      {installing && <Spinner />}
      {t(installing ? 'modelMaintenance.installing' : 'modelMaintenance.install')}
    </Button>
  );
}

/**
 * Where each service is configured, by engine id. Engines that aren't listed get no link.
 */
const SET_UP = {
  openai: { to: '/settings/models/llm', label: 'settings.llm_providers' },
  google: { to: '/settings/credentials', label: 'settings.credentials' },
  deepl: { to: '/settings/credentials', label: 'settings.credentials' },
  microsoft: { to: '/settings/credentials', label: 'settings.credentials' },
} as const;

/** Leads to where an installed engine gets what it lacks. */
function SetUpLink({ engine: { id, installed, configured } }: { engine: TranslationEngine }) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // The own-property check comes before the cast, so the cast id is a real key of the table.
  const place = Object.hasOwn(SET_UP, id) ? SET_UP[id as keyof typeof SET_UP] : undefined;
  // Only an explicit `false` counts as not configured: an engine that doesn't report it at all
  // gets no link. A page that isn't available here isn't linked either.
  if (!installed || configured !== false || !place || !hasPage(place.to)) return null;
  return (
    <Button variant="outline" size="xs" render={<PageLink to={place.to} />}>
      {t(place.label)}
    </Button>
  );
}
