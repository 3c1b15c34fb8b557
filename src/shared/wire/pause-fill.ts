export const PAUSE_FILLS = ['room_tone', 'silence'] as const;
export type PauseFill = (typeof PAUSE_FILLS)[number];

/** What is heard where nobody speaks. */
export interface PauseFillState {
  mode: PauseFill;
  /** The environment that the speech service was started in decides. */
  env_pinned: boolean;
}
