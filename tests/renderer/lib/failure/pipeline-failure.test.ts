/*
 * Tests how a raw failure becomes what the user sees. The first test looks at the classifier
 * alone, which finds a cause in a text; the second feeds whole failure sources to the function
 * that builds title, details, fixes, hint and copyable diagnostic. Expected titles are fetched
 * through the same translation function, so they follow changes of wording.
 */
import { expect, test } from 'vitest';
import { tr } from '#page/i18n/index.ts';
import { classifyFailure } from '#page/lib/failure/causes.ts';
import { describeFailure, type FailureSource } from '#page/lib/failure/pipeline-failure.ts';

test('raw texts give their cause away', () => {
  // Where several causes fit, the order decides: out of memory beats the timeout in the first row.
  // "model" and "not found" must share a sentence, and 429 must stand alone, unlike in 4290. In an
  // HTML page a gateway status still counts, but the words "out of memory" do not.
  const causes: [text: string, cause: string | undefined][] = [
    ['CUDA ERROR: OUT OF memory (timeout)', 'vram'],
    ['The model spoke. The clip was not found', undefined],
    ['model small-v2 not found', 'model_missing'],
    ['No such file or directory: /models/voice.safetensors', 'model_missing'],
    ['HTTP 429', 'busy'],
    ['Job 4290', undefined],
    ['deadline exceeded', 'timeout'],
    ['<!doctype html><h1>504 Gateway</h1>', 'timeout'],
    ['<html><body>out of memory</body>', 'bad_response'],
    ['', undefined],
  ];
  for (const [text, cause] of causes) expect([text, classifyFailure(text)]).toEqual([text, cause]);
});

/**
 * Filled with 504, the status that marks a proxy's page as a timeout, to show that the page's own
 * sentence is not classified again.
 */
const advice = tr('tts_errors.proxy_gateway_error', { status: 504 });
const long = 'x'.repeat(181);

// Explicit information outranks guessing. A given topic displaces the hint, and a given hint keeps
// "out of memory" from being read as a cause, so no fixes appear. When a cause supplies the title,
// the original text moves to the details.
test.each<[what: string, source: FailureSource, view: object]>([
  [
    'a short text stands as it is',
    { fallback: 'Not now' },
    { title: 'Not now', fixes: [], details: undefined, diagnostic: undefined },
  ],
  ['a long text can be copied', { fallback: long }, { title: long, diagnostic: long }],
  [
    'what is copied holds no secrets',
    { fallback: '', failure: { reason: 'No', diagnostic: 'open /home/ada/x?token=abcdefgh' } },
    { diagnostic: 'open ~/x?token=***REDACTED***' },
  ],
  [
    'a text with more lines begins with the first',
    { fallback: 'Not now\nat line 3' },
    { title: 'Not now', diagnostic: 'Not now\nat line 3' },
  ],
  [
    'a known cause brings two fixes and keeps the original',
    { fallback: 'gpu_oom' },
    { title: tr('failureCause.vram.title'), details: 'gpu_oom', fixes: { length: 2 } },
  ],
  [
    'a proxy’s page is reduced to its words',
    { fallback: '<html><body><h1>504</h1>  Gateway </body></html>' },
    { title: tr('failureCause.timeout.title'), details: '504 Gateway' },
  ],
  ['the page’s own advice is no cause', { fallback: advice }, { title: advice, fixes: [] }],
  [
    'the backend’s own sentence names the class',
    { fallback: 'Automatic reference transcription needs an installed speech-to-text model.' },
    { topic: 'REFERENCE_STT_MISSING', title: tr('tts_errors.reference_stt_missing') },
  ],
  [
    'a class makes the hint superfluous',
    { fallback: 'x', topic: 'GPU_OOM', failure: { reason: 'x', hint: 'Wait' } },
    { topic: 'GPU_OOM', hint: undefined, details: 'x' },
  ],
  [
    'a hint forbids guessing',
    { fallback: 'x', failure: { reason: 'out of memory', hint: 'Wait' } },
    { title: 'out of memory', hint: 'Wait', fixes: [] },
  ],
  [
    'only web addresses are linked',
    { fallback: 'x', failure: { reason: 'x', docsUrl: 'file:///bin/sh' } },
    { docsUrl: undefined },
  ],
])('%s', (_what, source, view) => {
  // Only the fields named in a row are compared, which lets `{ length: 2 }` check the number of
  // fixes without listing them.
  expect(describeFailure(source)).toMatchObject(view);
});
