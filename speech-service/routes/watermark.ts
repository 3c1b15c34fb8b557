import * as routes from '#shared/wire/routes/watermark.ts';
import { serve } from '../http/serve.ts';

export const watermark = serve(routes, {
  /** The small voices here have nothing that could mark their sound. */
  status: () => ({ audioseal_available: false, invisible_enabled: false }),
});
