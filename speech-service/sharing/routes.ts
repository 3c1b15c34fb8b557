import * as routes from '#shared/wire/routes/sharing.ts';
import { serve } from '../http/serve.ts';

/** Only the owner of this computer gets here: guests have no rights outside their work. */
export const sharingRoutes = serve(routes, {
  state: ({ service }) => service.sharing.state,
  enable: ({ service }) => service.sharing.enable(),
  disable: async ({ service }) => {
    await service.sharing.disable();
    return {};
  },
  check: ({ service }) => service.sharing.check(),
  tailnet: ({ service }) => service.tailnet.status(),
  enableTailnet: ({ service }) => service.tailnet.enable(),
  disableTailnet: ({ service }) => service.tailnet.disable(),
});
