import type { TwilioListener } from '#shared/wire/telephony.ts';
import type { platformFamily } from '#page/lib/bridge.ts';

export const tunnelTools = ['cloudflared', 'ngrok'] as const;
export type TunnelTool = (typeof tunnelTools)[number];

interface ToolFacts {
  /** A system without such a command gets it from its page. */
  install: Partial<Record<ReturnType<typeof platformFamily>, string>>;
  /** An address as the tool shows it. */
  example: string;
  run: (target: string) => string;
}

export const toolFacts: Readonly<Record<TunnelTool, ToolFacts>> = {
  cloudflared: {
    install: { mac: 'brew install cloudflared', windows: 'winget install --id Cloudflare.cloudflared' },
    example: 'https://four-words-of-yours.trycloudflare.com',
    run: (target) => `cloudflared tunnel --url ${target}`,
  },
  ngrok: {
    install: {
      mac: 'brew install ngrok',
      windows: 'winget install --id ngrok.ngrok',
      linux: 'sudo snap install ngrok',
    },
    example: 'https://your-own-name.ngrok-free.app',
    run: (target) => `ngrok http ${target.replace(/^http:\/\//, '')}`,
  },
};

const DEFAULT_GATEWAY_PORT = 3950;
const EVERYWHERE = new Set(['', '0.0.0.0', '::']);

/** The local address that a tunnel must lead to; it is known before the gateway listens. */
export function tunnelTarget({ tunnel_target, host = '', preferred_port }: TwilioListener): string {
  if (tunnel_target) return tunnel_target;
  const name = EVERYWHERE.has(host) ? '127.0.0.1' : host;
  return `http://${name.includes(':') ? `[${name}]` : name}:${preferred_port ?? DEFAULT_GATEWAY_PORT}`;
}
