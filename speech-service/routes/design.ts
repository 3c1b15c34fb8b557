/*
 * Hands the description of a voice to readDescription and returns what it reads.
 */
import * as routes from '#shared/wire/routes/design.ts';
import { serve } from '../http/serve.ts';
import { readDescription } from '../speech/description.ts';

export const design = serve(routes, {
  describe: (_, { description }) => readDescription(description),
});
