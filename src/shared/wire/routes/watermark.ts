/*
 * Declares one request without parameters for the state of watermarking.
 */
import { gives, route } from '../route.ts';
import type { Watermark } from '../watermark.ts';

export const status = route('GET /watermark/status', {
  summary: 'Whether speech can be marked as made by a machine',
  gives: gives<Watermark>(),
});
