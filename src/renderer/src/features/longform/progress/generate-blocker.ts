import type { ProjectMode } from '#page/lib/longform/draft.ts';
import type { TtsReadiness } from '#page/lib/engines/tts-readiness.ts';

export interface BlockerInput {
  mode: ProjectMode;
  /** The other workspace is being spoken. */
  busyElsewhere: boolean;
  importing: boolean;
  tts: TtsReadiness;
  /** There is something to speak. */
  usable: boolean;
  voicesReady: boolean;
  duplicateLexicon: boolean;
}

export type Blocker =
  | 'busy'
  | 'importing'
  | 'engine_loading'
  | 'engine'
  | 'no_lines'
  | 'no_script'
  | 'voice'
  | 'lexicon';

/** Why nothing can be made now: what has to be mended first. */
export function generateBlocker(input: BlockerInput): Blocker | null {
  const { mode, tts } = input;
  const rules: [boolean, Blocker][] = [
    [input.busyElsewhere, 'busy'],
    [input.importing, 'importing'],
    [tts === 'loading', 'engine_loading'],
    [tts !== null, 'engine'],
    [!input.usable, mode === 'stories' ? 'no_lines' : 'no_script'],
    [!input.voicesReady, 'voice'],
    [mode === 'audiobook' && input.duplicateLexicon, 'lexicon'],
  ];
  return rules.find(([blocks]) => blocks)?.[1] ?? null;
}
