import { gives, route } from '../../route.ts';

/** Only other backends keep one: here a dub is a film or a saved project. */
export const clear = route('DELETE /dub/history', {
  summary: 'Forget every dub',
  gives: gives<object>(),
});
