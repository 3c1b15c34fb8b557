import { route } from '../http/route.ts';
import { VERSION } from '../version.ts';

export const health = [
  route('GET /health', { summary: 'Whether the service is well', guests: true }, () => ({
    status: 'ok',
    version: VERSION,
    device: 'cpu',
  })),
];
