import { createContext, use } from 'react';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/** What all lines are shown by. */
export interface LineSetting {
  /** Of the language that the lines are shown in. */
  code: string | undefined;
  /** Some lines are translated into it, so that the others should be. */
  begun: boolean;
  /** Nothing can be changed now. */
  locked: boolean;
  speakers: readonly string[];
  voices: readonly VoiceProfile[];
}

export const LineSettingContext = createContext<LineSetting>({
  code: undefined,
  begun: false,
  locked: true,
  speakers: [],
  voices: [],
});

export const useLineSetting = (): LineSetting => use(LineSettingContext);
