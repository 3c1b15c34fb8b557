/*
 * Lets somebody choose between the fast and the accurate mode and names the model behind the
 * choice. The mode comes in as a prop, but changes are written to modeStore, so the bar moves only
 * when its parent passes the new value down. Telling speakers apart lives in a store of its own: a
 * switch in accurate mode, and in fast mode a button that changes both stores.
 */
import { Users } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { RadioBar, RadioBarItem } from '#page/components/ui/radio-bar.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDictationSelection } from '#page/lib/dictation/dictation-selection.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import type { TranscriptionMode } from '#page/lib/transcripts/transcription-job.ts';
import { diarizeStore, modeStore } from '../choices.ts';

/**
 * Sets the order of the items, and each value is also part of its translation keys: 'fast' leads
 * to 'transcriptions.mode_fast' and 'transcriptions.mode_fast_desc'.
 */
const MODES = ['fast', 'accurate'] as const satisfies TranscriptionMode[];

/**
 * All three queries are read in either mode, because hooks may not depend on a condition.
 */
function useModelName(mode: TranscriptionMode): string | undefined {
  const { data: engines } = useEngines();
  const { data: dictation } = useDictationSelection();
  const { data: catalogue } = useModelCatalogue();
  // The fast mode runs on the dictation model, so its label comes from that selection and needs no
  // catalogue.
  if (mode === 'fast') return dictation?.model?.label;
  const id = engineFamilyState(engines, 'asr')?.active_model;
  // An active model that the catalogue does not list, or not yet, is shown by its raw id. With no
  // active model the result is undefined and the bar leaves the name out.
  return id ? (catalogue?.models.find(({ repo_id }) => repo_id === id)?.label ?? id) : undefined;
}

/** Only the accurate mode can. */
function tellSpeakersApart(): void {
  // Once the mode has changed, the switch that replaces the button is already on.
  diarizeStore.save(true);
  modeStore.save('accurate');
}

/** How thoroughly speech is written down, and by which model. */
export function ModeBar({ mode, disabled }: { mode: TranscriptionMode; disabled: boolean }) {
  const { t } = useTranslation();
  const diarize = diarizeStore.use();
  const model = useModelName(mode);
  // A change of mode swaps the button for the switch or back, which would otherwise drop the focus
  // of whoever pressed it.
  const speakers = useFocusOnSuccessor(mode);
  return (
    <div className="flex min-h-8 flex-wrap items-center gap-x-4 gap-y-2">
      <RadioBar<TranscriptionMode>
        variant="plain"
        aria-label={t('transcriptions.mode_label')}
        className="[--pressed:var(--secondary)]"
        disabled={disabled}
        value={mode}
        onValueChange={modeStore.save}
      >
        {MODES.map((one) => (
          <RadioBarItem
            key={one}
            value={one}
            title={t(`transcriptions.mode_${one}_desc`)}
            className="h-8 px-2.5 text-sm"
          >
            {t(`transcriptions.mode_${one}`)}
          </RadioBarItem>
        ))}
      </RadioBar>
      <div className="contents" {...speakers}>
        {mode === 'accurate' ? (
          <label className="flex items-center gap-2">
            <Switch
              nativeButton
              render={<button type="button" />}
              checked={diarize}
              disabled={disabled}
              onCheckedChange={diarizeStore.save}
            />
            {t('transcriptions.identify_speakers')}
          </label>
        ) : (
          <Button variant="ghost" disabled={disabled} onClick={tellSpeakersApart}>
            <Users aria-hidden />
            {t('transcriptions.identify_speakers')}
          </Button>
        )}
      </div>
      {model && (
        <span
          title={t('transcriptions.active_model', { model })}
          className="ms-auto min-w-0 truncate text-xs text-muted-foreground"
        >
          {model}
        </span>
      )}
    </div>
  );
}
