import type { ComponentType } from 'react';
interface VoiceSetupProps {
  onChosen: () => void;
  onBack: () => void;
}

/** Where a voice is chosen, or made from a clip. */
export const VoiceSetup: ComponentType<VoiceSetupProps> = () => null;
