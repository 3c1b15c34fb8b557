/*
 * Holds a short story in two chapters for three speakers, as plain data. Each line names its
 * speaker by an id from the cast, so an id must be changed in both lists together. Lines that
 * begin with "#" are headings, and the brackets hold pauses and sounds.
 */
import { CAST_COLORS } from './cast.ts';

export const SAMPLE_STORY_NAME = 'The last ferry';

/**
 * An id stands for a speaker and recurs among the lines, so it can't tell one line from another.
 */
export const SAMPLE_STORY_CAST = [
  { id: 'narrator', name: 'Narrator', color: CAST_COLORS[0] },
  { id: 'nora', name: 'Nora', color: CAST_COLORS[1] },
  { id: 'emil', name: 'Emil', color: CAST_COLORS[2] },
];

/** Each with the character who says it. */
export const SAMPLE_STORY_LINES = [
  { id: 'narrator', text: '# The pier' },
  { id: 'narrator', text: 'The last ferry was due at nine. [pause 0.5s] At half past ten the pier was still empty.' },
  { id: 'nora', text: 'Are you sure that it runs on Sundays?' },
  { id: 'emil', text: 'It has run on every Sunday since I was a boy. [pause 0.3s] Well. Almost every Sunday.' },
  { id: 'narrator', text: '# The light' },
  { id: 'narrator', text: 'Far out, something blinked. [pause 0.6s] Once, and then not again.' },
  { id: 'nora', text: 'There! Did you see that?' },
  { id: 'emil', text: '[sigh] That is the lighthouse, Nora. It doesn’t carry passengers.' },
  { id: 'nora', text: '[laughter] Then we had better learn to swim.' },
  { id: 'emil', text: 'Or we wait for the morning. [pause 0.4s] I brought coffee.' },
  {
    id: 'narrator',
    text: 'And so they sat down on their suitcases, and watched the light until it was no longer needed.',
  },
];
