export type { Shell } from './port.ts';
