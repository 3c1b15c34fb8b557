import { useCloneSetting } from '#page/lib/clone-settings.ts';
import { isPresetOnly, presetVoiceOf, useEngines } from '#page/lib/engines/engines.ts';

/** The engine's own voice that speaks whatever voice is chosen, where the engine knows no others. */
export function useBuiltInSpeaker(): string | undefined {
  const { activeTts } = useEngines();
  const chosen = useCloneSetting('presetVoice');
  return isPresetOnly(activeTts) ? presetVoiceOf(activeTts, chosen) : undefined;
}
