import { OWN_VOICE } from '#page/lib/longform/story-spans.ts';

/** Sounds that a line can hold, by the key of their name. */
export const STORY_TONES = {
  laugh: '[laughter]',
  sigh: '[sigh]',
  question: '[question-en]',
  surprise: '[surprise-wa]',
  confirm: '[confirmation-en]',
  dissatisfaction: '[dissatisfaction-hnn]',
} as const;

export const PAUSE = '[pause 0.5s]';

/** What takes the place of a stretch of a text. The caret then stands after `caret` characters of it. */
export interface Insertion {
  start: number;
  end: number;
  text: string;
  caret: number;
}

/** Blanks keep the token apart from the words around it. */
export function insertStoryToken(text: string, at: number, token: string): Insertion {
  const before = /\S$/.test(text.slice(0, at)) ? ' ' : '';
  const after = /^\S/.test(text.slice(at)) ? ' ' : '';
  return { start: at, end: at, text: before + token + after, caret: before.length + token.length };
}

/** Another voice speaks what is selected, or all that follows the caret. */
export function applyInlineVoice(text: string, start: number, end: number, profileId: string): Insertion {
  const spoken = `[voice:${profileId}]${text.slice(start, end)}`;
  return { start, end, text: end > start ? `${spoken}[voice:${OWN_VOICE}]` : spoken, caret: spoken.length };
}
