/*
 * Two reads that guests may make: one answers with the bytes of a file, the other with a JSON
 * report on a sound.
 */
import { type Bytes, gives, route } from '../route.ts';
import type { AudioQualityReport } from '../takes.ts';

export const sound = route('GET /audio/{file}', {
  summary: 'The sound of a take, its film, or a book',
  guests: true,
  gives: gives<Bytes>(),
});

export const quality = route('GET /audio/{id}/quality', {
  summary: 'Look for silence, clipping and uneven loudness',
  guests: true,
  gives: gives<AudioQualityReport>(),
});
