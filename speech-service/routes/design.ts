import * as routes from '#shared/wire/routes/design.ts';
import { serve } from '../http/serve.ts';
import { readDescription } from '../speech/description.ts';
import { learnEveryLanguage } from '../understood.ts';

export const design = serve(routes, {
  describe: async (_, { description }) => {
    await learnEveryLanguage();
    return readDescription(description);
  },
});
