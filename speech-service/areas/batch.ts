import { route } from '../http/route.ts';

export const batch = [
  route('GET /batch/jobs', 'Videos that are being worked through: this service takes none', () => []),
];
