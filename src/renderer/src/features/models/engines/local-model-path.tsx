/*
 * Shows which model folder an engine uses and lets the user choose one, search a folder for
 * models, or go back to the default. LocalModelPath decides whether the control applies at all.
 * LocalModelPathControl then draws from the one object that useLocalModel returns, and the small
 * components below it word the parts of that object. A press starts an operation in the hook, and
 * its outcome comes back through state, notice, found or failure.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { FolderOpen, Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import type {
  LocalModelCandidate,
  LocalModelDiscovery,
  LocalModelPathState,
  LocalModelValidation,
} from '#shared/wire/engines.ts';
import { isFolderEngine, loadingText, validationText, type FolderEngine } from './local-model-state.ts';
import { useLocalModel } from './use-local-model.ts';

/**
 * The keys are the operation names of useLocalModel. An operation added there needs a text here,
 * or the lookup by busy no longer type-checks.
 */
const WORKING = {
  save: 'modelSettings.localModelSaving',
  search: 'modelSettings.localModelSearching',
  reset: 'modelSettings.localModelResetting',
} as const;

/** Lets an engine speak with a model that is on this computer already. Only where the backend sees the same folders. */
export function LocalModelPath({ engineId }: { engineId: string }) {
  const { remote } = useBackendStatus();
  // The control needs a backend that is not remote and a bridge that can open a folder dialog. The
  // last test also narrows engineId to the type that the control takes.
  if (remote || !getBridge()?.files.chooseEngineModelDirectory || !isFolderEngine(engineId)) return null;
  // The key remounts the control when the engine changes, so a notice or a list of found models
  // does not carry over to another engine.
  return <LocalModelPathControl key={engineId} engineId={engineId} />;
}

function LocalModelPathControl({ engineId }: { engineId: FolderEngine }) {
  const { t } = useTranslation();
  const model = useLocalModel(engineId);
  const { state, busy, failure, notice, found } = model;
  // One running operation disables the buttons for the others as well, including those in the list
  // of found models.
  const working = busy !== null;
  return (
    <div
      role="group"
      aria-label={t('modelSettings.localModelLabel')}
      className="grid w-full grid-cols-[minmax(0,1fr)] gap-2 text-xs text-muted-foreground"
    >
      <h4 className="text-sm font-medium text-foreground">{t('modelSettings.localModelLabel')}</h4>
      {state?.path ? (
        <Code title={state.path}>{state.path}</Code>
      ) : (
        !model.unreadable && <p>{t(model.reading ? 'common.loading' : 'modelSettings.localModelDefault')}</p>
      )}
      {state && <WhatItIs {...state} />}
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="outline" size="xs" disabled={working} onClick={() => void model.choose()}>
          <FolderOpen aria-hidden />
          {t('modelSettings.localModelChoose')}
        </Button>
        <Button variant="outline" size="xs" disabled={working} onClick={() => void model.search()}>
          <Search aria-hidden />
          {t('modelSettings.localModelSearch')}
        </Button>
        {state?.path && (
          <Button variant="ghost" size="xs" disabled={working} onClick={() => void model.reset()}>
            {t('modelSettings.localModelReset')}
          </Button>
        )}
      </div>
      <p>{t('modelSettings.localModelHint')}</p>
      {state?.validation && state.validation.status !== 'unconfigured' && <Verdict {...state.validation} />}
      {state?.loading && <p>{t(loadingText(state.loading.status))}</p>}
      {busy && (
        <output className="flex items-center gap-1.5">
          <Spinner />
          {t(WORKING[busy])}
        </output>
      )}
      {notice && <output>{t(notice)}</output>}
      {found && <Found {...found} disabled={working} onUse={model.use} />}
      {state?.environment_override && (
        <p>
          {t('modelSettings.localModelEnvironmentOverride')}{' '}
          <Code>{`${state.environment_override} = ${state.effective_override ?? ''}`}</Code>
        </p>
      )}
      {model.unreadable && <Alert>{t('modelSettings.localModelReadError')}</Alert>}
      {failure && (
        <Alert>
          {t(failure.text)}
          {failure.detail && <Code>{failure.detail}</Code>}
        </Alert>
      )}
    </div>
  );
}

/**
 * The fixed direction keeps paths and variable names in order when the interface runs from right
 * to left.
 */
const Code = ({ title, children }: { title?: string | undefined; children: ReactNode }) => (
  <code dir="ltr" title={title} className="block font-mono wrap-anywhere">
    {children}
  </code>
);

const Alert = ({ children }: { children: ReactNode }) => (
  <div role="alert" className="grid gap-1 text-destructive-foreground">
    {children}
  </div>
);

/**
 * The type and checkpoint are joined first, so 'a' and 'b' give 'a / b'. A checkpoint without a
 * model type is left out, and without a name or type nothing is drawn.
 */
function WhatItIs({ model_name, model_type, checkpoint_type }: LocalModelPathState) {
  if (!model_name && !model_type) return null;
  const type = model_type && [model_type, checkpoint_type].filter(Boolean).join(' / ');
  return <p className="wrap-anywhere">{joinFacts([model_name, type])}</p>;
}

/**
 * An invalid model is announced as an alert, which interrupts a screen reader. Other results use
 * output, which is announced politely.
 */
function Verdict(validation: LocalModelValidation) {
  const { t } = useTranslation();
  const text = t(validationText(validation));
  return validation.status === 'invalid' ? <Alert>{text}</Alert> : <output>{text}</output>;
}

interface FoundProps extends LocalModelDiscovery {
  disabled: boolean;
  /**
   * Takes the grant of a candidate and not its path.
   */
  onUse: (grant: string) => Promise<unknown>;
}

/**
 * The note on a partial search and the one on an empty result can appear together, since a search
 * that was cut short may have found nothing.
 */
function Found({ limited, partial, candidates, disabled, onUse }: FoundProps) {
  const { t } = useTranslation();
  // The first name that is not empty wins, and the candidate's plain name is the last resort.
  const nameOf = ({ model_name, model_type, name }: LocalModelCandidate) => model_name || model_type || name;
  return (
    <>
      {(limited || partial) && <output>{t('modelSettings.localModelPartial')}</output>}
      {candidates.length === 0 ? (
        <output>{t('modelSettings.localModelEmpty')}</output>
      ) : (
        <ul className="max-h-60 divide-y overflow-y-auto rounded-md border">
          {candidates.map((candidate) => {
            // The path serves as the row's key, so it has to be unique within the list. A
            // candidate can be used only when it is valid and carries an authorization; the click
            // handler checks the latter again, which also narrows its type.
            const { path, validation, authorization } = candidate;
            return (
              <li key={path} className="flex items-center gap-3 px-3 py-2">
                <div className="grid min-w-0 flex-1 gap-0.5">
                  <span className="font-medium text-foreground">{nameOf(candidate)}</span>
                  <Code>{path}</Code>
                  <Verdict {...validation} />
                </div>
                <Button
                  variant="outline"
                  size="xs"
                  disabled={disabled || validation.status !== 'valid' || !authorization}
                  onClick={() => authorization && void onUse(authorization)}
                >
                  {t('modelSettings.localModelUse')}
                </Button>
              </li>
            );
          })}
        </ul>
      )}
    </>
  );
}
