/*
 * Reads and changes how dictated text is cleaned up; both routes answer with the whole Refinement,
 * so a page can show it without asking again.
 */
import type { Refinement } from '../dictation.ts';
import { flag, optional } from '../fields.ts';
import { gives, route } from '../route.ts';

export const read = route('GET /api/settings/dictation-refinement', {
  summary: 'What is done to dictated text',
  gives: gives<Refinement>(),
});

/**
 * Each switch is optional, so a page can send just the one that was touched.
 */
export const change = route('PUT /api/settings/dictation-refinement', {
  summary: 'Change what is done to dictated text',
  json: {
    auto: optional(flag),
    smart_cleanup: optional(flag),
    self_correction: optional(flag),
    preserve_technical: optional(flag),
    spoken_punctuation: optional(flag),
  },
  gives: gives<Refinement>(),
});
