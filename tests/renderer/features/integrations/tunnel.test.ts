import { expect, test } from 'vitest';
import { toolFacts, tunnelTarget } from '#page/features/integrations/telephony/tunnel.ts';

test.each([
  [{}, 'http://127.0.0.1:3950'],
  [{ host: '0.0.0.0', preferred_port: 4000 }, 'http://127.0.0.1:4000'],
  [{ host: '::' }, 'http://127.0.0.1:3950'],
  [{ host: '::1' }, 'http://[::1]:3950'],
  [{ host: '::1', tunnel_target: 'http://127.0.0.2:1' }, 'http://127.0.0.2:1'],
])('a tunnel for %j leads to %s', (listener, target) => {
  expect(tunnelTarget({ running: false, ...listener })).toBe(target);
  expect(toolFacts.cloudflared.run(target)).toBe(`cloudflared tunnel --url ${target}`);
  // The ngrok command names its target without the scheme, so that is put back before comparing.
  expect(`http://${toolFacts.ngrok.run(target).replace('ngrok http ', '')}`).toBe(target);
});
