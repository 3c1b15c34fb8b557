/*
 * Lets somebody set the time limits for generating on the GPU and on the CPU, one small form each.
 * The current values come from the system information, and a save writes one environment key of
 * the backend. Text is kept as it was typed and read by readBudget on each render, so a limit that
 * isn't valid can be seen but not saved.
 */
import { Timer } from 'lucide-react';
import { useState } from 'react';
import { FailureNote } from '#page/components/settings/failure-note.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setBackendEnv } from '#page/lib/backend/set-env.ts';
import { useSystemInfo } from '#page/lib/backend/system-info.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { LONGEST_BUDGET_S, readBudget, SHORTEST_BUDGET_S } from './time-budget.ts';

/** How long the work on one take may last. */
export function TimeBudgets() {
  const { t } = useTranslation();
  const { data: system } = useSystemInfo();
  // Both rows share one restart flag, while the value and the shadowed flag are separate for each.
  // Until the system information is there, all of these are undefined and the fields are locked.
  return (
    <SettingsSection title={t('settings.generate_budget_title')} icon={<Timer />}>
      <SettingsNote>{t('settings.generate_budget_desc')}</SettingsNote>
      <BudgetRow
        kind="gpu"
        envKey="KESTRANE_GENERATE_TIMEOUT_S"
        current={system?.generate_timeout_s}
        shadowed={system?.generate_timeout_shadowed}
        needsRestart={system?.generate_timeout_restart_required}
      />
      <BudgetRow
        kind="cpu"
        envKey="KESTRANE_CPU_GENERATE_TIMEOUT_S"
        current={system?.cpu_generate_timeout_s}
        shadowed={system?.cpu_generate_timeout_shadowed}
        needsRestart={system?.generate_timeout_restart_required}
      />
    </SettingsSection>
  );
}

interface BudgetRowProps {
  kind: 'gpu' | 'cpu';
  envKey: string;
  current: number | undefined;
  /** The backend's environment decides, whatever is saved. */
  shadowed: boolean | undefined;
  /**
   * Undefined counts as true, so the restart note gives way only when the backend says false.
   */
  needsRestart: boolean | undefined;
}

function BudgetRow({ kind, envKey, current, shadowed = false, needsRestart = true }: BudgetRowProps) {
  const { t } = useTranslation();
  /** Null until something was typed: then it stays, whatever the backend says later. */
  const [typed, setTyped] = useState<string | null>(null);
  // What the last save answered. It is kept next to the shadowed prop because the system
  // information may still date from before that save.
  const [saveShadowed, setSaveShadowed] = useState(false);
  const { run, busy, failure, done, forget } = useOneAction();
  const id = `budget-${kind}`;
  // Typed text wins even when it is empty, since only null falls through to the current value.
  // Somebody can therefore clear the field without the old number jumping back.
  const text = typed ?? String(current ?? '');
  // Undefined for blank text, zero, negative numbers and anything above the longest budget: "0.5"
  // gives 0.5 and "21600" is still taken, but "21601" isn't.
  const seconds = readBudget(text);
  const locked = busy || current === undefined;
  // An output element is a live region, so a screen reader announces the note after a save. Before
  // that it is an ordinary paragraph.
  const Note = done ? 'output' : 'p';
  // The first case that holds wins: shadowed, then restart, then saved. With none of them the
  // value is false and no note is rendered.
  const note =
    shadowed || saveShadowed
      ? 'settings.generate_timeout_shadowed_note'
      : needsRestart
        ? 'settings.compute_device_restart'
        : done && 'common.saved';

  // Sends the number that was read and not the text, so "1e3" is saved as "1000". Seconds must be
  // defined here, or the word "undefined" would be sent; the submit handler sees to that.
  const save = () => run(async () => setSaveShadowed((await setBackendEnv(envKey, String(seconds))).shadowed === true));

  return (
    <SettingsRow
      id={id}
      title={t(`settings.generate_timeout_${kind}`)}
      description={
        <>
          <p>{t(`settings.generate_timeout_${kind}_note`)}</p>
          {note && <Note className="block">{t(note)}</Note>}
          <FailureNote failure={failure} />
        </>
      }
    >
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          if (seconds !== undefined && !locked) void save();
        }}
      >
        <Input
          type="number"
          inputMode="decimal"
          className="w-28 tabular-nums"
          aria-labelledby={id}
          aria-invalid={typed !== null && seconds === undefined}
          min={SHORTEST_BUDGET_S}
          max={LONGEST_BUDGET_S}
          step="any"
          disabled={locked}
          value={text}
          onValueChange={(next) => {
            // The outcome of an earlier save belongs to the earlier text, so each edit stores the
            // new text and drops that outcome.
            setTyped(next);
            forget();
          }}
        />
        <Button type="submit" variant="outline" disabled={locked || seconds === undefined}>
          {t('common.save')}
        </Button>
      </form>
    </SettingsRow>
  );
}
