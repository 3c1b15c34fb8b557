import type { ComponentProps } from 'react';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { LanguagePicker } from './language-picker.tsx';

interface TtsLanguages {
  /** What the engine speaks, by name or code; absent: it doesn't say. */
  names: readonly string[] | undefined;
  /** Regional accents that the model speaks by itself. */
  dialects: readonly string[] | undefined;
  modelLabel: string | undefined;
  state: 'known' | 'loading' | 'error' | 'unknown';
}

/** What is known of the languages that the active engine speaks. A failed list restricts nothing. */
export function useTtsLanguages(): TtsLanguages {
  const { data, activeTts, isLoading, isError } = useEngines();
  const engine = isError ? undefined : activeTts;
  const names = engine?.supported_language_names;
  const model = engineFamilyState(data, 'tts')?.active_model?.split('/').at(-1);
  return {
    names,
    dialects: engine?.rendered_dialects,
    modelLabel: model || activeTts?.display_name?.split(' (')[0],
    state: isLoading ? 'loading' : isError ? 'error' : names ? 'known' : 'unknown',
  };
}

type Own = 'recentsScope' | 'supportedOptions' | 'modelLabel' | 'capabilityState' | 'renderedDialects';

/** Chooses the language to speak: only what the active engine can. */
export function EngineLanguagePicker(props: Omit<ComponentProps<typeof LanguagePicker>, Own>) {
  const { names, dialects, modelLabel, state } = useTtsLanguages();
  return (
    <LanguagePicker
      {...props}
      recentsScope="tts"
      supportedOptions={names}
      modelLabel={modelLabel}
      capabilityState={state}
      renderedDialects={dialects}
    />
  );
}
