import { route } from '../http/route.ts';
import { VERSION } from '../version.ts';

export const health = [
  route('GET /health', 'Whether the service is well', () => ({ status: 'ok', version: VERSION, device: 'cpu' })),
];
