/*
 * Lets the user set how many takes are kept, where 0 keeps all. The typed text goes through
 * readCap; submitting a valid, changed number either saves it at once or, when removesTakes says
 * takes may go, first opens a question in place. Confirming that question runs the same save. The
 * backend holds the saved cap, and the draft lasts until a save succeeds or the component goes
 * away.
 */
import { History } from 'lucide-react';
import { useState, type FormEvent } from 'react';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { SavedNote } from '#page/components/settings/saved-note.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain, useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useHistory } from '#page/lib/takes/history.ts';
import { HIGHEST_HISTORY_CAP, surplusTakes } from '#shared/wire/history-cap.ts';
import * as historyCapRoutes from '#shared/wire/routes/history-cap.ts';
import { readCap, removesTakes } from './history-cap.ts';

/** How many takes are kept. Whatever deletes some of them asks first. */
export function HistoryRetention() {
  const { t } = useTranslation();
  const setting = useBackendSetting(queryKeys.historyRetention, {
    read: (asked) => apiJson(historyCapRoutes.read, asked),
    write: (json: { cap: number }) => apiJson(historyCapRoutes.change, { json }),
  });
  const { state, busy, done, forget } = setting;
  /** Null while the field shows what the backend has. */
  const [typed, setTyped] = useState<string | null>(null);
  const [asking, setAsking] = useState(false);
  // Undefined for text that is blank, fractional, negative or above the highest cap, and also
  // while nothing has been loaded or typed.
  const cap = readCap(typed ?? String(state?.cap ?? ''));
  // An unchanged number can't be saved. The check on state also lets submit read state.cap.
  const canSave = state !== undefined && !busy && cap !== undefined && cap !== state.cap;

  async function save(chosen: number) {
    // A truthy result means the write didn't go through: the question and the draft both stay, so
    // it can be tried again.
    if (await setting.change({ cap: chosen })) return;
    setAsking(false);
    setTyped(null);
  }
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!canSave) return;
    // Going from 100 to 50, or from 0 (all) to 50, asks first. Going from 50 to 100, or to 0,
    // saves at once.
    if (removesTakes(cap, state.cap)) setAsking(true);
    else void save(cap);
  };

  return (
    <SettingsSection title={t('settings.history_retention')} icon={<History />}>
      <SettingsNote>
        {t('settings.history_retention_help')}
        <br />
        {t('settings.history_retention_programs')}
      </SettingsNote>
      <SettingsRow
        id="retention-cap"
        title={
          <span className="flex flex-wrap items-center gap-x-3">
            {t('settings.history_retention_cap')}
            <SavedNote>{done && t('settings.history_retention_saved')}</SavedNote>
          </span>
        }
        description={state && t('settings.history_retention_cap_hint', { count: state.default })}
      >
        <form className="flex gap-2" noValidate onSubmit={submit}>
          <Input
            type="number"
            min={0}
            max={HIGHEST_HISTORY_CAP}
            step={1}
            className="w-28 tabular-nums"
            aria-label={t('settings.history_retention_cap')}
            aria-invalid={typed !== null && cap === undefined}
            disabled={!state}
            readOnly={busy}
            value={typed ?? String(state?.cap ?? '')}
            onValueChange={(next) => {
              setTyped(next);
              // The question was about the earlier number, so an edit withdraws it; otherwise a
              // confirm could apply to a number nobody was asked about.
              setAsking(false);
              forget();
            }}
          />
          <Button type="submit" variant="outline" disabled={!canSave} focusableWhenDisabled>
            {t('common.save')}
          </Button>
        </form>
      </SettingsRow>
      {asking && cap !== undefined && (
        <RemovalQuestion cap={cap} busy={busy} onConfirm={() => void save(cap)} onCancel={() => setAsking(false)} />
      )}
      {setting.failed && <SettingsRetry reason={setting.failure?.reason} onRetry={() => readAgain(setting)} />}
    </SettingsSection>
  );
}

/**
 * cap is the number about to be saved, not the one in force.
 */
interface RemovalQuestionProps {
  cap: number;
  busy: boolean;
  onConfirm: () => void;
  onCancel: () => void;
}

function RemovalQuestion({ cap, ...question }: RemovalQuestionProps) {
  const { t } = useTranslation();
  const { data: takes = [] } = useHistory();
  // Counts the takes beyond the new cap in the loaded history. While that is still empty the count
  // is 0, and the question falls back to the general help text instead of naming a number.
  const count = surplusTakes(takes, cap).length;
  return (
    <QuestionInPlace
      className="px-4 py-3"
      question={count > 0 ? t('settings.history_retention_removes', { count }) : t('settings.history_retention_help')}
      confirmLabel={t('common.confirm')}
      {...question}
    />
  );
}
