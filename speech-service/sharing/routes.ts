import { route } from '../http/route.ts';

/** Only the owner of this computer gets here: guests have no rights outside their work. */
export const sharingRoutes = [
  route(
    'GET /system/network/state',
    'Whether other devices may use the studio, and how',
    ({ service }) => service.sharing.state,
  ),
  route('POST /system/network/enable', 'Let devices of the same network use the studio', ({ service }) =>
    service.sharing.enable(),
  ),
  route('POST /system/network/disable', 'End that for all of them', ({ service }) => service.sharing.disable()),
  route('GET /system/network/check', 'Whether the studio answers at its addresses', ({ service }) =>
    service.sharing.check(),
  ),
  route('GET /system/tailscale/status', 'Whether there is a private network to share in', ({ service }) =>
    service.tailnet.status(),
  ),
  route('POST /system/tailscale/enable', 'Let the own devices use the studio from anywhere', ({ service }) =>
    service.tailnet.enable(),
  ),
  route('POST /system/tailscale/disable', 'End that', ({ service }) => service.tailnet.disable()),
];
