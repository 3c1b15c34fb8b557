/*
 * Draws the settings section in which somebody finds, checks and takes into use a Python of their
 * own, or goes back to the managed one. One call of `usePythonRuntime` holds the whole course, and
 * the parts below get that same object: a list of what was found, then the one that was checked,
 * then what it would need installed. The last two take turns, as a repair plan hides the checked
 * one. A step that changes the library waits in `asked` for a yes first.
 */
import { CircleCheck, SquareTerminal } from 'lucide-react';
import { useState } from 'react';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import type { PythonDiscovery } from '#shared/wire/python-runtime.ts';
import { usePythonRuntime } from './use-python-runtime.ts';

/**
 * The parts take the hook's result as a prop and don't call the hook themselves: its search
 * results, staged Python and tokens are local state, so a second call would start with none of
 * them.
 */
type Runtime = ReturnType<typeof usePythonRuntime>;

/**
 * A step held back until it is agreed to. The label names the confirming button of the question,
 * so it reads the same as the button that was pressed; `make` is what then runs.
 */
interface Change {
  label: PlainKey;
  make: () => Promise<void>;
}

/**
 * Paths read from left to right even in a right-to-left language; without the isolation their
 * slashes and drive letters could change places. They may break at any character, as a long path
 * has no spaces to wrap at.
 */
const Path = ({ children }: { children: string }) => (
  <bdi dir="ltr" className="font-mono text-xs wrap-anywhere">
    {children}
  </bdi>
);

/** Lets the backend run on a Python of the user's own. With `onlyWhenSelected` it shows once there is one. */
export function ExistingPythonSettings({ onlyWhenSelected = false }: { onlyWhenSelected?: boolean }) {
  const { t } = useTranslation();
  const runtime = usePythonRuntime();
  const { state, discovery, staged, repair, message, work } = runtime;
  /** What waits for somebody to agree to a restart with another library. */
  const [asked, setAsked] = useState<Change | null>(null);
  // Null state means that the host hasn't answered yet, has failed to, or isn't there. With
  // `onlyWhenSelected` a staged Python counts as well, so the section stays on view until that one
  // is confirmed or dropped. The return has to come after all hooks, since React needs the same
  // hooks in each render.
  if (!state || (onlyWhenSelected && !state.selection && !staged)) return null;
  const { selection, overrideActive, builtIn, pythonRuns } = state;
  // An open question blocks the buttons too. So no search or other choice can replace the staged
  // Python while the question about it is still unanswered.
  const busy = work !== null || asked !== null;
  // Asks only where the step leads from one library to another; otherwise it runs at once, and
  // undefined counts as no. Going back to managed changes it if there is a built-in backend.
  // Confirming changes it only if that backend is in use now: with `builtIn` true and a selection
  // already made, one own Python merely follows another and nobody is asked.
  const begin = (change: Change, changesLibrary: boolean | undefined) =>
    changesLibrary ? setAsked(change) : void change.make();
  return (
    <div className="@container/settings">
      <SettingsSection title={t('settings.python_runtime_title')} icon={<SquareTerminal />}>
        {overrideActive && (
          <Callout asRow tone="warning" title={t('settings.python_runtime_override_title')}>
            <p className="text-xs">{t('settings.python_runtime_override_help')}</p>
            <p className="text-xs">{t('settings.python_runtime_override_active')}</p>
          </Callout>
        )}
        <SettingsRow
          id="python-runtime"
          title={t('settings.python_runtime_path_title')}
          description={
            selection ? (
              <Path>{selection.pythonPath}</Path>
            ) : (
              t(builtIn ? 'settings.python_runtime_built_in' : 'settings.python_runtime_managed_help')
            )
          }
        >
          {selection && (
            <span className="flex items-center gap-1 text-xs text-muted-foreground">
              <CircleCheck aria-hidden className="size-3.5 text-success" />
              {t('settings.python_runtime_valid')}
            </span>
          )}
          <Button
            size="sm"
            variant="outline"
            disabled={busy}
            aria-busy={work === 'searching'}
            onClick={() => void runtime.search()}
          >
            {work === 'searching' && <Spinner />}
            {work === 'searching' ? t('settings.python_runtime_searching') : t('settings.python_runtime_quick_search')}
          </Button>
          <Button size="sm" variant="outline" disabled={busy} onClick={() => void runtime.chooseFile()}>
            {t('settings.python_runtime_choose')}
          </Button>
          {selection && (
            <Button
              size="sm"
              variant="ghost"
              disabled={busy}
              onClick={() => begin({ label: 'settings.python_runtime_use_managed', make: runtime.useManaged }, builtIn)}
            >
              {t('settings.python_runtime_use_managed')}
            </Button>
          )}
        </SettingsRow>
        <SettingsNote>{t('settings.python_runtime_search_scope')}</SettingsNote>
        {discovery && <Found discovery={discovery} busy={busy} onPick={(found) => void runtime.pick(found)} />}
        {staged && !repair && (
          <Staged
            runtime={runtime}
            busy={busy}
            onUse={() =>
              begin({ label: 'settings.python_runtime_confirm', make: runtime.confirm }, builtIn && !selection)
            }
          />
        )}
        {repair && <Repair key={repair.token} runtime={runtime} busy={busy} />}
        {asked && (
          <QuestionInPlace
            className="px-4 py-3"
            question={t(pythonRuns ? 'settings.python_runtime_restart' : 'settings.python_runtime_restart_for_good')}
            confirmLabel={t(asked.label)}
            destructive={false}
            onConfirm={() => {
              // Closes the question before the work starts, so it can't be agreed to twice. From
              // here on the hook's `work` keeps the buttons disabled instead of `asked`.
              setAsked(null);
              void asked.make();
            }}
            onCancel={() => setAsked(null)}
          />
        )}
        {(work === 'validating' || work === 'installing') && (
          <SettingsNote announced>
            <span className="flex items-center gap-2">
              <Spinner className="size-3.5" />
              {t(`settings.python_runtime_${work}`)}
            </span>
          </SettingsNote>
        )}
        {message && (
          <output className="block max-h-50 overflow-y-auto px-4 py-3 wrap-anywhere whitespace-pre-wrap">
            {message}
          </output>
        )}
      </SettingsSection>
    </div>
  );
}

/**
 * What one finished search has brought. The list stays after a pick, so another candidate can be
 * tried without searching again; a new search empties it first.
 */
interface FoundProps {
  discovery: PythonDiscovery;
  busy: boolean;
  onPick: (found: PythonDiscovery['candidates'][number]) => void;
}

function Found({ discovery: { candidates, warnings, partial }, busy, onPick }: FoundProps) {
  const { t } = useTranslation();
  // One denied folder is enough, and it outranks `partial`: with both, only the permission text is
  // shown. Warnings for other reasons stay silent unless the search was also partial. Neither
  // hides the candidates, and an empty list still says that nothing was found.
  const denied = warnings.some(({ reason }) => reason === 'permission_denied');
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2 px-4 py-3">
      {(denied || partial) && (
        <p role="status" className="text-xs text-warning-foreground">
          {t(denied ? 'settings.python_runtime_permission_warning' : 'settings.python_runtime_partial_warning')}
        </p>
      )}
      {candidates.length === 0 && <output>{t('settings.python_runtime_empty')}</output>}
      <ul className="-mx-2 grid max-h-60 gap-0.5 overflow-y-auto empty:hidden">
        {candidates.map((found) => (
          <li key={found.pythonPath}>
            <Button
              variant="ghost"
              disabled={busy}
              className="h-auto min-h-8 w-full justify-between gap-4 py-1.5 font-normal whitespace-normal [--pad:0.5rem]"
              onClick={() => onPick(found)}
            >
              <Path>{found.pythonPath}</Path>
              <span className="shrink-0 text-xs text-muted-foreground tabular-nums">{found.version}</span>
            </Button>
          </li>
        ))}
      </ul>
    </div>
  );
}

/** One that was checked and waits to be used, or for what it lacks. */
function Staged({ runtime, busy, onUse }: { runtime: Runtime; busy: boolean; onUse: () => void }) {
  const { t } = useTranslation();
  // The assertion holds because the section renders this only while something is staged. It needs
  // `runtime` beside the outcome for the steps that lead on from here.
  const { ok, pythonPath, version, token, missingModules = [], repairPlan } = runtime.staged!;
  // Decides what is offered. A Python that passed can be used, provided it came with a token. One
  // that lacks modules gets the install review if there is a plan, else a note that it can't be
  // repaired here. One that failed for another reason, such as its version, has no missing modules
  // and leaves only the choice of another file.
  const lacks = !ok && missingModules.length > 0;
  return (
    <SettingsRow
      id="python-runtime-staged"
      title={<Path>{pythonPath}</Path>}
      description={
        <>
          {version}
          {lacks && !repairPlan && <p>{t('settings.python_runtime_repair_blocked')}</p>}
        </>
      }
    >
      {ok && (
        <Button size="sm" disabled={busy || !token} onClick={onUse}>
          {t('settings.python_runtime_confirm')}
        </Button>
      )}
      {lacks && repairPlan && (
        <Button size="sm" disabled={busy} onClick={() => void runtime.reviewRepair()}>
          {t('settings.python_runtime_review_install')}
        </Button>
      )}
      <Button size="sm" variant="outline" disabled={busy} onClick={() => void runtime.chooseFile()}>
        {t('settings.python_runtime_choose_another')}
      </Button>
    </SettingsRow>
  );
}

/** What would be installed, and into which Python: nothing is, before somebody agrees to exactly this. */
function Repair({ runtime, busy }: { runtime: Runtime; busy: boolean }) {
  const { t } = useTranslation();
  // Consent belongs to one plan. The section keys this part by the plan's token, so a new plan
  // mounts it afresh with the box unticked, and a yes to one list of packages never carries over
  // to the next.
  const [agreed, setAgreed] = useState(false);
  // Set whenever this is rendered, as the section checks `repair` first. The package names serve
  // as list keys, so they have to differ from each other.
  const { interpreter, packages } = runtime.repair!;
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-3 px-4 py-3">
      <Path>{interpreter}</Path>
      <ul className="max-h-40 list-disc overflow-y-auto ps-5 font-mono text-xs">
        {packages.map((name) => (
          <li key={name}>
            <bdi dir="ltr">{name}</bdi>
          </li>
        ))}
      </ul>
      <label className="flex items-start gap-2">
        <Checkbox className="mt-0.5" checked={agreed} disabled={busy} onCheckedChange={setAgreed} />
        {t('settings.python_runtime_install_consent')}
      </label>
      <div className="flex gap-2">
        <Button size="sm" disabled={busy || !agreed} onClick={() => void runtime.installRepair()}>
          {t('settings.python_runtime_install_confirm')}
        </Button>
        <Button size="sm" variant="outline" disabled={busy} onClick={runtime.dropRepair}>
          {t('common.cancel')}
        </Button>
      </div>
    </div>
  );
}
