import type { Watermark } from '#shared/wire/watermark.ts';
import { route } from '../http/route.ts';

/** The small voices here have nothing that could mark their sound. */
const NONE: Watermark = { audioseal_available: false, invisible_enabled: false };

export const watermark = [
  route('GET /watermark/status', 'Whether speech can be marked as made by a machine', () => NONE),
];
