/*
 * Offers speech models where dictation lacks one, and brings the chosen one into use. The settings
 * query supplies the list, from which one model is proposed and the others are folded away.
 * Choosing first saves the selection, then either refreshes readiness for an installed model or
 * starts a download, whose end refreshes the queries that depend on it. Both paths finish by
 * calling `onReady`, and errors on the way land in one shared failure message. Without a usable
 * proposal, links to the settings and an agent request take the list's place.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Mic } from 'lucide-react';
import { useState } from 'react';
import { AgentFixButton } from '#page/components/agent-fix-button.tsx';
import { Disclosure } from '#page/components/disclosure.tsx';
import { InstallProgress } from '#page/components/models/install-progress.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { untrustedText } from '#page/lib/diagnostics/untrusted-text.ts';
import { changeDictation, useDictationSettings } from '#page/lib/dictation/dictation-selection.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import { figure } from '#page/lib/format/figure.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';
import { useModelInstall, type ModelInstall } from '#page/lib/models/use-model-install.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { DictationModel, DictationModels } from '#shared/wire/dictation.ts';
import { GIB } from '#shared/utils/sizes.ts';

const MODELS_PAGE = '/settings/models/dictation';
const NO_LIST =
  "Restore local dictation readiness. Diagnose the unavailable model catalogue or runtime, then install and activate the best supported dictation model through Ondrelle's supported setup interfaces.";
const FAILED = 'Restore local dictation readiness after the selected model install failed: ';
/** Whatever an installer prints: its beginning says what is wrong. */
const TOLD_CHARACTERS = 2000;

/**
 * An empty failure adds no quoted part. Installer output goes through `untrustedText` with a label
 * and the limit, so it isn't simply pasted into the agent's instructions.
 */
const requestAfter = (failure: string) =>
  failure ? FAILED + untrustedText('Failure', failure, TOLD_CHARACTERS) : FAILED;

/** What a downloaded model makes old. */
const CHANGED = [queryKeys.transcriptionReadiness, queryKeys.dictation, queryKeys.modelCatalogue];

/** The model to begin with: one that is there, else the one that the backend recommends. */
function proposedModel({ engine_available, models }: DictationModels): DictationModel | undefined {
  // Without the engine even an installed model is no proposal, so the caller falls back to
  // `NoModels`.
  if (!engine_available) return undefined;
  // Being installed beats being recommended: with A recommended and B installed, B is proposed and
  // needs no download. Among several installed ones the first in the list wins. If neither kind
  // exists the result is undefined.
  return models.find(({ installed }) => installed) ?? models.find(({ recommended }) => recommended);
}

/** Stands where dictation is needed and no model for it is there: chooses one, and downloads it in place. */
export function DictationSetup({ onReady }: { onReady: () => void }) {
  const { t } = useTranslation();
  const [failure, setFailure] = useState<string>();
  const { data, isPending } = useDictationSettings();

  // Runs a step and turns its rejection into the message shown below the proposal. It doesn't pass
  // the rejection on, so callers may drop the promise with `void`. Each new attempt clears the
  // message of the last one.
  const attempt = async (work: () => Promise<unknown>) => {
    setFailure(undefined);
    try {
      await work();
    } catch (error) {
      setFailure(describeError(error));
    }
  };
  const install = useModelInstall(null, {
    onReady: () =>
      void attempt(async () => {
        // Waits for the refreshed queries before telling the caller, so that the caller doesn't
        // act on the old readiness.
        await Promise.all(CHANGED.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
        onReady();
      }),
  });
  const choose = ({ id, repo_id, installed }: DictationModel) => {
    // While an install is active the selection must not move to another model. The buttons are
    // disabled for the same span.
    if (install.active) return;
    void attempt(async () => {
      // Chosen first: it is in use from the moment when its download ends.
      await changeDictation({ model_id: id, enabled: true });
      // Nothing was downloaded here, so only readiness is refreshed. In the other branch `onReady`
      // isn't called after `start`; the install hook calls it when the model is ready. If saving
      // the selection fails, neither branch runs.
      if (installed) {
        await queryClient.invalidateQueries({ queryKey: queryKeys.transcriptionReadiness });
        onReady();
      } else await install.start(repo_id);
    });
  };

  if (isPending) return <output className="text-muted-foreground">{t('preferences.loading')}</output>;
  const proposed = data && proposedModel(data);
  // Covers a failed settings query, where `data` is undefined, as well as a list with nothing to
  // propose.
  if (!proposed) return <NoModels />;
  // Comparing by identity works because the proposal is itself an element of `data.models`.
  const others = data.models.filter((model) => model !== proposed);
  // Builds the proposal and the folded models alike. An active install disables the buttons of all
  // of them.
  const row = (model: DictationModel) => (
    <ModelRow
      key={model.id}
      model={model}
      proposed={model === proposed}
      disabled={install.active}
      onChoose={() => choose(model)}
    />
  );
  return (
    <section aria-label={t('asr_missing.message')} className="divide-y rounded-lg border bg-card">
      <div className="flex items-center gap-3 px-4 py-3">
        <Mark />
        <div>
          <p className="font-medium">{t('asr_missing.message')}</p>
          <p className="text-xs text-muted-foreground">{t('asr_missing.choose')}</p>
        </div>
      </div>
      {row(proposed)}
      <Download install={install} name={data.models.find(({ repo_id }) => repo_id === install.repoId)?.label} />
      {failure !== undefined && (
        <Callout
          asRow
          tone="error"
          title={t('asr_missing.install_failed', { message: failure })}
          actions={<AgentFixButton request={requestAfter(failure)} />}
        />
      )}
      {others.length > 0 && (
        <Disclosure
          label={t('asr_missing.other_models')}
          row={(line) => <div className="px-1.5 py-2">{line}</div>}
          className="divide-y border-t"
        >
          {others.map(row)}
        </Disclosure>
      )}
    </section>
  );
}

const Mark = () => (
  <span className="grid size-7 shrink-0 place-items-center rounded-full bg-warning/15 text-warning-foreground">
    <Mic aria-hidden />
  </span>
);

/** Without a usable list there are only the ways to mend that. */
function NoModels() {
  // The settings button appears only if that page exists; the agent request is there either way.
  const { t } = useTranslation();
  const { hasPage } = usePages();
  return (
    <div role="status" className="flex flex-wrap items-center gap-3 rounded-lg bg-warning-surface px-4 py-3">
      <Mark />
      <span className="min-w-40 flex-1 font-medium">{t('asr_missing.message')}</span>
      {hasPage(MODELS_PAGE) && (
        <Button variant="outline" size="sm" render={<PageLink to={MODELS_PAGE} />}>
          {t('nav.settings')}
        </Button>
      )}
      <AgentFixButton request={NO_LIST} />
    </div>
  );
}

function Download({ install, name }: { install: ModelInstall; name: string | undefined }) {
  const { view, busy } = install;
  // Before an install there is no view, and once it is ready the refreshed readiness takes over,
  // so neither shows a progress row.
  if (!view || view.stage === 'ready') return null;
  // A failed install can be dismissed, a running one can't. The agent button is added only when
  // the view names no `problem`; its request quotes `detail`, else `reason`, else nothing.
  const failed = view.stage === 'failed';
  return (
    <div className="grid gap-2 px-4 py-3">
      <InstallProgress
        view={view}
        name={name}
        busy={busy}
        onCancel={() => void install.cancel()}
        onRetry={() => void install.retry()}
        onDismiss={failed ? install.dismiss : undefined}
      />
      {failed && !view.problem && <AgentFixButton request={requestAfter(view.detail ?? view.reason ?? '')} />}
    </div>
  );
}

/**
 * Sizes below 1 are turned into bytes, so 0.5 goes to `fmtBytes` as half of `GIB`. From exactly 1
 * on the number stays in GB, and 1.5 is formatted by `figure` without forced trailing zeros.
 */
const shownSize = (gb: number) =>
  gb < 1 ? fmtBytes(gb * GIB) : sizeIn('GB', figure(gb, 2, { minimumFractionDigits: 0 }));

interface ModelRowProps {
  model: DictationModel;
  proposed: boolean;
  disabled: boolean;
  onChoose: () => void;
}

function ModelRow({ model, proposed, disabled, onChoose }: ModelRowProps) {
  const { t } = useTranslation();
  const { label, languages, tag, size_gb: size, installed } = model;
  // Languages come before the group named by the tag, which is used only when they are empty. An
  // unknown size becomes `false`, while a size of 0 would still be shown.
  const facts = [languages || (tag && t(`asr_missing.group_${tag}`)), size !== undefined && shownSize(size)];
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3">
      <div className="min-w-40 flex-1">
        <p className="flex items-center gap-2 font-medium">
          {label}
          {installed && <Badge variant="success">{t('asr_missing.installed')}</Badge>}
        </p>
        <p className="text-xs text-muted-foreground">{joinFacts(facts)}</p>
      </div>
      <Button variant={proposed ? 'default' : 'outline'} disabled={disabled} onClick={onChoose}>
        {t(installed ? 'asr_missing.use' : 'asr_missing.download', { label })}
      </Button>
    </div>
  );
}
