/*
 * Follows a long task as a stream of events, or stops it; both routes name the task by the same
 * id.
 */
import type { PreparationEvent, SpeechEvent } from '../dub-events.ts';
import { type Events, gives, route } from '../route.ts';
import type { TaskBreak } from '../tasks.ts';

/**
 * Events of preparing, of speaking and of a break come in one stream, so a reader has to tell them
 * apart.
 */
export const follow = route('GET /tasks/stream/{id}', {
  summary: 'Follow a long task to its end, also again after a lost connection',
  guests: true,
  gives: gives<Events<PreparationEvent | SpeechEvent | TaskBreak>>(),
});

export const cancel = route('POST /tasks/cancel/{id}', {
  summary: 'Stop a long task',
  guests: true,
  gives: gives<object>(),
});
