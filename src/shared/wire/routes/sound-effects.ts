/*
 * Tells whether sounds can be made of descriptions, and makes them; a page can ask for the status
 * before it offers the other.
 */
import { number, text } from '../fields.ts';
import { gives, route } from '../route.ts';
import type { SfxResult, SfxStatus } from '../takes.ts';

export const status = route('GET /api/sfx/status', {
  summary: 'Whether sounds can be made of descriptions',
  guests: true,
  gives: gives<SfxStatus>(),
});

/**
 * Both the description and its length are required.
 */
export const generate = route('POST /api/sfx/generate', {
  summary: 'Make a sound of its description',
  guests: true,
  json: { prompt: text, duration: number },
  gives: gives<SfxResult>(),
});
