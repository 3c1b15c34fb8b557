import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';

/** Which of the two ways of converting the backend can go now. */
export function useConvertReadiness() {
  const { data, activeTts, activeTtsReady, isError, error, retry } = useEngines();
  const speakers = engineFamilyState(data, 'tts')?.backends ?? [];
  return {
    canClone: activeTtsReady && activeTts?.supports_cloning === true,
    canKeepDelivery: speakers.some(
      ({ available, supports_voice_conversion, routing_status }) =>
        available && supports_voice_conversion === true && routing_status !== 'unavailable',
    ),
    /** Nothing is known yet of the engines. */
    isUnknown: !data,
    failure: isError && !data ? error : null,
    retry,
  };
}
