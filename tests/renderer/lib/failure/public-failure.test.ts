/*
 * Tests how backend payloads, from task events and from refused requests, become sentences for the
 * user. Known codes and topics are translated; otherwise the backend's own text is used, and a
 * fallback comes last.
 */
import { expect, test } from 'vitest';
import { tr } from '#page/i18n/index.ts';
import { ApiError } from '#page/lib/api/api-error.ts';
import { describeDubTranslationError } from '#page/lib/dubbing/translation-errors.ts';
import { apiFailureGuidance, publicFailureFromEvent } from '#page/lib/failure/public-failure.ts';

const memory = tr('tts_errors.gpu_oom');

// A known error code replaces the reason but keeps the hint, while a known topic replaces both.
// Blank reasons and details that are objects are passed over, and the text finally chosen is not
// trimmed. "toString" must not be found as an inherited property, and a numeric docs_url is
// dropped.
test.each<[event: object, failure: object]>([
  [
    { error_code: 'dub_timing_overflow', reason: 'Too long', hint: 'Cut it' },
    { reason: tr('dubIntegrity.timingOverflow'), hint: 'Cut it' },
  ],
  [
    { docs_topic: 'GPU_OOM', hint: 'Buy more', error_class: 'Oom', stage: 'render' },
    { reason: memory, docsTopic: 'GPU_OOM', errorClass: 'Oom', stage: 'render' },
  ],
  [{ reason: ' ', detail: { a: 1 }, error: ' As sent ', message: 'Later' }, { reason: ' As sent ' }],
  [
    { error_code: 'toString', reason: '', docs_url: 7, diagnostic: 'trace' },
    { reason: 'Task failed', diagnostic: 'trace' },
  ],
])('the event %o', (event, failure) => {
  expect(publicFailureFromEvent(event as Record<string, unknown>, 'Task failed')).toEqual(failure);
});

test('a refusal carries its remedy', () => {
  const guidance = (payload: Record<string, unknown>) => apiFailureGuidance(new ApiError(500, 'No', payload));
  expect(guidance({ detail: { docs_topic: 'GPU_OOM' }, hint: 'Buy more' })).toBe(memory);
  // Without a known topic, a hint nested in the detail serves as guidance.
  expect(guidance({ detail: { hint: 'Inner' } })).toBe('Inner');
  expect([guidance({ detail: 'No' }), apiFailureGuidance(new Error('No'))]).toEqual([undefined, undefined]);
});

test('translation errors are named for the language that they concern', () => {
  const refusal = (payload: Record<string, unknown>) => describeDubTranslationError(new ApiError(422, 'No', payload));
  const code = 'unsupported_translation_language';
  // The 3 is skipped as it is no language code; "la" and "eo" appear by name.
  expect(refusal({ code, languages: ['la', 3, 'eo'], translator: 'Apertium' })).toMatch(/^Apertium .*Latin, Esperanto/);
  expect(refusal({ code })).toContain(tr('common.unknown'));
  // Null tells the caller that this is some other error. The code as a plain error's message is
  // not enough.
  expect([refusal({ code: 'other' }), describeDubTranslationError(new Error(code))]).toEqual([null, null]);
});
